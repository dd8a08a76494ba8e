/** Light and deep, by the sign on a gift's picture: its animation has the same. */
export const giftColours: Record<string, [light: string, deep: string]> = {
  heart: ['#ffd0de', '#ff5f8f'],
  cup: ['#ffe9cf', '#d9925a'],
  duck: ['#fff3b0', '#ffb52e'],
  flower: ['#ffd9e8', '#f0568f'],
  bottle: ['#d9d2ff', '#7d6bea'],
  boat: ['#c4e4ff', '#3f8fe0'],
  castle: ['#f3ecff', '#9d7df0'],
  train: ['#cfd9ff', '#5567d8'],
  candy: ['#efd9ff', '#a06be8'],
  cake: ['#d9fff3', '#3fbfa0'],
  mail: ['#dfe4ff', '#7a86f0'],
  crown: ['#fff0bf', '#e8a52e'],
}
