/*
 * Describes the gifts' animations as scenes, in which each actor's pose is worked out from the
 * time alone. `small` and `swaying` run over every sign in `giftColours`, while the bottle, the
 * boat, the castle and the train have scenes of their own. Later actors cover earlier ones, so the
 * order in a list is the depth of the picture. All scenes are built once, when the module loads,
 * and `giftScenes` hands them out by id.
 */
import { giftColours } from '../gifts/colours'
import { gift } from '../pictures/emblems'
import {
  bottle,
  castle,
  cloud,
  engine,
  galaxy,
  moon,
  moonBoat,
  rail,
  sweet,
  wagon,
  water,
} from './art'
import { burst, halo, rays, spark, twinkles } from './lights'
import { type Actor, ease, type Scene, spring } from './stage'

/** A gift of every day: it jumps out, sways and leaves a shower of small ones. */
function small(sign: string, light: string, deep: string): Scene {
  // Drawn once and used for both the big gift and the shower, so that `toMovie` stores a single
  // image for all thirteen actors.
  const picture = sweet(sign, light, deep)
  const seconds = 3
  // Reaches 0 at 2.95, so the last frames of the three seconds are empty and the gift doesn't
  // vanish with a jump.
  const leaving = (time: number) => 1 - ease(time, 2.5, 2.95)
  return {
    width: 400,
    height: 400,
    seconds,
    actors: [
      {
        picture: halo(deep, 0.6),
        width: 400,
        height: 400,
        at: (time) => ({ x: 200, y: 200, scale: ease(time, 0, 0.5), alpha: leaving(time) }),
      },
      {
        picture: rays(light),
        width: 400,
        height: 400,
        at: (time) => ({
          x: 200,
          y: 200,
          turn: time * 0.5,
          alpha: ease(time, 0.2, 0.7) * leaving(time),
        }),
      },
      ...burst({
        name: sign,
        count: 12,
        from: [200, 200],
        reach: 190,
        start: 0.35,
        picture,
        size: 46,
        fall: 60,
      }),
      {
        picture,
        width: 190,
        height: 190,
        // `spring` gives 0 until 0.1, overshoots to about 1.1 and settles at 1 by 0.6, so no
        // fade-in is needed. On leaving, the gift swells by a quarter while it fades.
        at: (time) => ({
          x: 200,
          y: 200 - 8 * Math.sin(time * 3),
          scale: spring(time, 0.1, 0.6) * (1 + 0.25 * ease(time, 2.5, 2.95)),
          turn: 0.12 * Math.sin(time * 4),
          alpha: leaving(time),
        }),
      },
      ...twinkles({ name: sign, count: 9, area: [50, 40, 300, 300], seconds }),
    ],
  }
}

/**
 * The stars come before the bottle in the list and so rise from behind it.
 */
const wishes: Scene = {
  width: 900,
  height: 700,
  seconds: 5,
  actors: [
    {
      picture: halo('#8d7bff', 0.7),
      width: 860,
      height: 860,
      at: (time) => ({
        x: 450,
        y: 370,
        scale: ease(time, 0, 0.9),
        alpha: 1 - ease(time, 4.3, 4.9),
      }),
    },
    {
      picture: rays('#ffe7a8'),
      width: 820,
      height: 820,
      at: (time) => ({
        x: 450,
        y: 370,
        turn: time * 0.25,
        alpha: 0.8 * ease(time, 0.8, 1.6) * (1 - ease(time, 4.2, 4.8)),
      }),
    },
    ...[0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11].map((place): Actor => {
      // One star every 0.22 seconds, from 1 for the first to 3.42 for the last.
      const start = 1 + place * 0.22
      return {
        picture: sweet('star', '#fff3c4', '#f2b544'),
        width: 66,
        height: 66,
        at: (time) => {
          const share = ease(time, start, start + 1.9)
          // Spreads the stars unevenly to both sides, at most 300 pixels: place 0 goes straight
          // up, place 1 ends about 203 to the right and place 2 about 299 to the left.
          const side = Math.sin(place * 2.4) * 300
          // A star leaves from y 210, near the bottle's top, and ends at 210 - 190 + 60 = 80.
          // Alpha needs the check against `start`, because a share of 0 would otherwise show the
          // waiting star in full.
          return {
            x: 450 + side * share,
            y: 210 - 190 * share + 60 * share * share,
            scale: 0.3 + share * 0.8,
            turn: share * 3,
            alpha: time < start ? 0 : 1 - ease(share, 0.7, 1),
          }
        },
      }
    }),
    {
      picture: bottle(),
      width: 260,
      height: 360,
      at: (time) => ({
        x: 450,
        y: 390 - 10 * Math.sin(time * 2),
        scale: 1.15 * spring(time, 0.1, 0.8),
        turn: 0.07 * Math.sin(time * 2.6),
        alpha: 1 - ease(time, 4.4, 4.9),
      }),
    },
    ...twinkles({ name: 'wishes', count: 26, area: [80, 40, 740, 600], seconds: 5, size: 36 }),
  ],
}

/**
 * The boat stands between the two waves in the list, so the far water lies behind it and the near
 * water covers its lower part.
 */
function sailing(): Scene {
  const shown = (time: number) => ease(time, 0, 0.9) * (1 - ease(time, 5.2, 5.9))
  // `way` is 1 or -1 and makes the two waves sway against each other. At scale 0.93 a wave is
  // about 1190 pixels wide, which leaves some 45 at each side; a sway of 44 therefore never pushes
  // its edge out of the scene.
  const wave = (picture: string, y: number, way: number, alpha: number): Actor => ({
    picture,
    width: 1280,
    height: 220,
    at: (time) => ({
      x: 640 + way * 44 * Math.sin(time * 0.9),
      y,
      scale: 0.93,
      alpha: alpha * shown(time),
    }),
  })
  return {
    width: 1280,
    height: 720,
    seconds: 6,
    actors: [
      {
        picture: moon(),
        width: 420,
        height: 420,
        at: (time) => ({ x: 880, y: 330 - 120 * ease(time, 0, 2.4), alpha: shown(time) }),
      },
      ...twinkles({ name: 'sky', count: 24, area: [160, 40, 960, 340], seconds: 6, size: 30 }),
      wave(water('#2b7fd0', 'far'), 560, 1, 0.75),
      {
        picture: moonBoat(),
        width: 420,
        height: 380,
        // Crosses from 250 to 1010 over the whole scene. Bobbing and rocking have different
        // speeds, so they don't fall into step.
        at: (time) => ({
          x: 250 + 760 * ease(time, 0, 6),
          y: 420 + 9 * Math.sin(time * 2.2),
          turn: 0.05 * Math.sin(time * 1.8),
          alpha: shown(time),
        }),
      },
      wave(water('#1c5fae', 'near'), 610, -1, 0.95),
    ],
  }
}

function kingdom(): Scene {
  const shown = (time: number) => 1 - ease(time, 5.7, 6.4)
  // A cloud that drifts from one x to another in 1.5 seconds and then hovers. Those below y 600
  // get the other drawing. Adding `to` inside the sines puts the clouds out of step with each
  // other.
  const bank = (from: number, to: number, y: number, scale: number): Actor => ({
    picture: cloud(y > 600 ? 0 : 1),
    width: 560,
    height: 260,
    at: (time) => ({
      x: from + (to - from) * ease(time, 0, 1.5) + 12 * Math.sin(time + to),
      y: y + 5 * Math.sin(time * 1.3 + to),
      scale,
      alpha: ease(time, 0.3, 1.2) * shown(time),
    }),
  })
  // Each row is x, y, start and colour. The bursts don't use `shown`, so they have to end by
  // themselves: the last starts at 4.1, flies for 1.5 seconds and is over at 5.6, before the rest
  // begins to fade at 5.7.
  const fireworks = [
    [330, 200, 1.9, '#ffb3d0'],
    [960, 200, 2.4, '#ffe7a8'],
    [640, 200, 3, '#b9d4ff'],
    [260, 260, 3.6, '#ffe7a8'],
    [1020, 260, 4.1, '#ffb3d0'],
  ] as const
  return {
    width: 1280,
    height: 820,
    seconds: 6.5,
    actors: [
      {
        picture: halo('#ffe0a0', 0.85),
        width: 900,
        height: 900,
        at: (time) => ({ x: 640, y: 380, scale: ease(time, 0.4, 1.8), alpha: shown(time) }),
      },
      {
        picture: rays('#fff0c4'),
        width: 840,
        height: 840,
        at: (time) => ({
          x: 640,
          y: 380,
          turn: time * 0.12,
          alpha: 0.75 * ease(time, 1.2, 2.2) * shown(time),
        }),
      },
      ...fireworks.flatMap(([x, y, start, colour]) =>
        burst({
          name: `${x}`,
          count: 18,
          from: [x, y],
          reach: 170,
          start,
          picture: spark(colour),
          size: 44,
          fall: 50,
        }),
      ),
      bank(270, 330, 470, 0.9),
      bank(1000, 960, 480, 0.95),
      {
        picture: castle(),
        width: 640,
        height: 540,
        // Rises from 640 to 350, going about 29 pixels too high on the way. The three clouds
        // listed after it hide its foot.
        at: (time) => ({
          x: 640,
          y: 640 - 290 * spring(time, 0.5, 2),
          alpha: ease(time, 0.8, 1.3) * shown(time),
        }),
      },
      bank(336, 420, 610, 1.15),
      bank(932, 880, 615, 1.2),
      bank(640, 640, 650, 1.3),
      ...twinkles({
        name: 'kingdom',
        count: 24,
        area: [200, 60, 880, 520],
        seconds: 6.5,
        size: 34,
      }),
    ],
  }
}

function journey(): Scene {
  const shown = (time: number) => ease(time, 0, 0.8) * (1 - ease(time, 5.8, 6.4))
  // The height of the track at x, a shallow bowl with its lowest value, 300, in the middle; at x
  // 1280 it's about 396. Train and rail both take it from here, so they stay together when it
  // changes.
  const arc = (x: number) => 300 + 190 * ((x - 640) / 900) ** 2
  /** Each wagon is so many pixels behind. */
  const ride = (behind: number) => (time: number) => {
    // The engine, with nothing ahead of it, passes the middle at 2.25 seconds; the last wagon,
    // 1020 pixels behind, at 4.8.
    const x = -260 + time * 400 - behind
    // Out of the mist and into it: a window that is wider than the scene would show where it's cut.
    const alpha = ease(x, 200, 400) * (1 - ease(x, 880, 1080))
    // The turn is the angle of the slope of `arc`, whose derivative is 380 * (x - 640) / 900².
    // Whoever changes the curve must change this too, or the cars will tilt off the rail.
    return { x, y: arc(x), turn: Math.atan((380 * (x - 640)) / 900 ** 2), alpha }
  }
  const pulled = (picture: string, width: number, behind: number): Actor => ({
    picture,
    width,
    height: 260,
    at: (time) => ({ ...ride(behind)(time), scale: 0.85 }),
  })
  return {
    width: 1280,
    height: 720,
    seconds: 6.5,
    actors: [
      {
        picture: galaxy(),
        width: 1280,
        height: 400,
        at: (time) => ({ x: 640, y: 440, scale: 1.05, alpha: shown(time) }),
      },
      {
        picture: rail((x) => arc(x) + 96),
        width: 1280,
        height: 720,
        // The rail runs 96 pixels below the middles of the cars.
        at: (time) => ({ x: 640, y: 360, alpha: shown(time) }),
      },
      ...twinkles({
        name: 'journey',
        count: 40,
        area: [60, 60, 1160, 580],
        seconds: 6.5,
        size: 36,
      }),
      ...[0, 1, 2, 3, 4, 5, 6, 7, 8].map((place): Actor => {
        // A puff of smoke every 0.3 seconds, from 0.7 to 3.1.
        const start = 0.7 + place * 0.3
        return {
          picture: halo('#ffffff', 0.7),
          width: 90,
          height: 90,
          at: (time) => {
            // Asks for `start` and not `time`, so a puff stays where it was let out, 90 pixels
            // ahead of the engine's middle, and drifts back and up from there while the train
            // moves on.
            const { x, y } = ride(-90)(start)
            const age = time - start
            return {
              x: x - age * 30,
              y: y - 130 - age * 50,
              scale: 0.5 + age * 0.7,
              alpha: age < 0 ? 0 : 0.8 - age * 0.5,
            }
          },
        }
      }),
      ...[2, 1, 0].map((place) => pulled(wagon(), 380, 370 + place * 325)),
      pulled(engine(), 460, 0),
    ],
  }
}

/** What the panel's picture turns into under the pointer. */
const swaying = (sign: string): Scene => ({
  width: 96,
  height: 96,
  seconds: 1.6,
  actors: [
    {
      picture: gift(sign),
      width: 96,
      height: 96,
      at: (time) => {
        // Exactly one full swing in the 1.6 seconds, so the end meets the beginning when the
        // animation repeats.
        const swing = Math.sin((time / 1.6) * 2 * Math.PI)
        return { x: 48, y: 48, scale: 0.94 + 0.06 * Math.abs(swing), turn: 0.14 * swing }
      },
    },
  ],
})

/**
 * Makes keys such as `small-` and the sign. The colours are spread into light and deep; `swaying`
 * takes only the sign and ignores them.
 */
const forEachGift = (name: string, draw: typeof small) =>
  Object.fromEntries(
    Object.entries(giftColours).map(([sign, colours]) => [
      `${name}-${sign}`,
      draw(sign, ...colours),
    ]),
  )

/** By the sign on the gift's picture. */
export const giftScenes: Record<string, Scene> = {
  ...forEachGift('swaying', swaying),
  ...forEachGift('small', small),
  bottle: wishes,
  boat: sailing(),
  castle: kingdom(),
  train: journey(),
}
