/*
 * Builds the scenes in which a vehicle rushes in, lingers and leaves. `drive` gives all parts the
 * same `travel` and `shown`, so a body and its wheels move as one, and adds a glow for the stay, a
 * trail for the rush and some lights. The table at the end supplies colour, sway and parts.
 */
import { car, carWheel, cloud, saucer, trail, whale } from './art'
import { halo, spark, twinkles } from './lights'
import { type Actor, ease, type Scene } from './stage'

const seconds = 4.6

interface Part extends Pick<Actor, 'picture' | 'width' | 'height'> {
  /**
   * The part's middle; without x and y it stands at 420, 220.
   */
  x?: number
  y?: number
  rolls?: boolean
}

/** Rushes in, stays for a moment to be looked at, and rushes off. */
function drive(colour: string, sway: number, parts: Part[]): Scene {
  // Goes from -150 to 0 in the first second, rests until 3.7 and reaches 150 at 4.5.
  const travel = (time: number) => -150 * (1 - ease(time, 0, 1)) + 150 * ease(time, 3.7, 4.5)
  const shown = (time: number) => ease(time, 0, 0.6) * (1 - ease(time, 4, 4.5))
  return {
    width: 840,
    height: 420,
    seconds,
    actors: [
      {
        picture: halo(colour, 0.65),
        width: 640,
        height: 400,
        at: (time) => ({ x: 420, y: 220, alpha: ease(time, 0.7, 1.4) * (1 - ease(time, 3.5, 4)) }),
      },
      {
        picture: trail(colour),
        width: 520,
        height: 120,
        // Seen only around the rushes: the last factor is 0 between 1.4 and 3.6.
        at: (time) => ({
          x: 130 + travel(time),
          y: 230,
          alpha: shown(time) * (1 - ease(time, 0.8, 1.4) + ease(time, 3.6, 3.9)),
        }),
      },
      ...parts.map(
        ({ x = 420, y = 220, rolls, ...part }): Actor => ({
          ...part,
          // Wheels turn with the distance, about 3.9 radians for 150 pixels, and so stand still
          // when the car does.
          at: (time) => ({
            x: x + travel(time),
            y: y + sway * Math.sin(time * 2.4),
            turn: rolls ? travel(time) / 38 : (sway / 220) * Math.sin(time * 2),
            alpha: shown(time),
          }),
        }),
      ),
      ...twinkles({
        name: colour,
        count: 16,
        area: [100, 40, 640, 320],
        seconds,
        size: 30,
        picture: spark('#fff3c4'),
      }),
    ],
  }
}

const wheel = { picture: carWheel(), width: 84, height: 84, y: 288, rolls: true }

/** By the catalogue's id. */
export const vehicleScenes: Record<string, Scene> = {
  'vehicle-whale': drive('#8fd0ff', 12, [
    { picture: whale(), width: 520, height: 300, y: 190 },
    { picture: cloud(), width: 330, height: 153, x: 410, y: 350 },
  ]),
  'vehicle-saucer': drive('#c5b3ff', 14, [{ picture: saucer(), width: 460, height: 300 }]),
  'vehicle-car': drive('#ff9fc4', 0, [
    { picture: car(), width: 560, height: 230 },
    { ...wheel, x: 266 },
    { ...wheel, x: 572 },
  ]),
}
