/*
 * Builds the banner that greets a member: a plate slides in with the face, the level and two blank
 * strips, while small shapes fall and lights twinkle. The actors are listed lowest first, so the
 * keyed pictures lie on top of everything else. They share `slide` with the plate, which makes
 * them move and fade as one card.
 */
import { avatar } from '../pictures/avatar'
import { level } from '../pictures/badges'
import { blank, plate, sweet } from './art'
import { spark, twinkles } from './lights'
import { type Actor, ease, type Scene } from './stage'

const seconds = 4.2

/** Comes in from the left with the member's face, name, level and a word of welcome. */
function entrance(light: string, deep: string, sign: string, petal: string): Scene {
  // The shift equals the scene's width: the plate, whose middle ends at 190, begins at -190, just
  // out of sight. The card is gone at 4.15, before the scene ends at 4.2.
  const slide = (x: number, y: number) => (time: number) => ({
    x: x - 380 * (1 - ease(time, 0, 0.7)),
    y,
    alpha: ease(time, 0, 0.4) * (1 - ease(time, 3.6, 4.15)),
  })
  /** The client finds these by their keys and puts the member's own in their places. */
  const place = (
    key: string,
    picture: string,
    [x, y, width, height]: readonly [number, number, number, number],
    clip?: string,
  ): Actor => ({ key, picture, clip, width, height, at: slide(x + width / 2, y + height / 2) })
  return {
    width: 380,
    height: 170,
    seconds,
    actors: [
      { picture: plate(light, deep, sign), width: 380, height: 140, at: slide(190, 96) },
      ...[0, 1, 2, 3, 4, 5, 6, 7].map((number): Actor => {
        // The last shape starts at 2.75 and has faded by 3.55, just before the card begins to go
        // at 3.6.
        const start = 0.3 + number * 0.35
        return {
          picture: sweet(petal, '#ffffff', light),
          width: 20,
          height: 20,
          at: (time) => {
            // Held at 0 until the start, which also keeps alpha at 0 while a shape waits.
            const age = Math.max(0, time - start)
            return {
              x: 60 + number * 38 + age * 26,
              y: 16 + 70 * age,
              scale: 0.6 + (number % 3) * 0.25,
              turn: age * 2 + number,
              alpha: ease(age, 0, 0.2) * (1 - ease(age, 0.4, 0.8)),
            }
          },
        }
      }),
      ...twinkles({
        name: sign,
        count: 12,
        area: [10, 30, 340, 120],
        seconds,
        size: 20,
        picture: spark('#fff3c4'),
      }),
      place(
        'img_03',
        avatar('f-moon'),
        [20, 56, 80, 80],
        'M0 40a40 40 0 1 0 80 0a40 40 0 1 0-80 0z',
      ),
      place('img_01', blank(), [116, 67, 176, 30]),
      place('img_02', blank(), [116, 98, 236, 28]),
      place('img_04', level('Small_40'), [298, 72, 48, 20]),
    ],
  }
}

/** By the catalogue's id. */
export const entranceScenes: Record<string, Scene> = {
  'entrance-moon': entrance('#8fd3e6', '#1d5d78', 'moon', 'star'),
  'entrance-galaxy': entrance('#c5b3ff', '#5a3fc0', 'star', 'gem'),
  'entrance-sakura': entrance('#ffc4da', '#b8447c', 'flower', 'flower'),
}
