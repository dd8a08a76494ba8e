/** What a club sells: a game, a mode of it, a level of the mode, and what the talent does there. */
export interface Service {
  id: number
  club_id: number
  game_id: number
  game_name: string
  game_icon: string
  mode_id: number
  mode_name: string
  level_id: number
  level_name: string
  name: string
  price: number
  /** 1 a round, 2 an hour. */
  price_type: number
}

interface Game {
  id: number
  name: string
  icon: string
}

export const initialServices = () => ({
  games: [] as Game[],
  services: new Map<number, Service>(),
})
