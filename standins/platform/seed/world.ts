import type { World } from '../world'
import { addCatalogue } from './catalogue'
import { addClubs } from './clubs'
import { addGames, addServices } from './games'
import { addMessages } from './messages'
import { addHistory } from './orders'
import { addPeople } from './people'
import { addReviews, addTalents } from './talents'

/** The world as it stands when the platform starts; its addresses lie below the origin. */
export function seedWorld(origin: string): World {
  const world: World = {
    origin,
    users: new Map(),
    accounts: new Map(),
    talents: new Map(),
    clubs: new Map(),
    games: [],
    services: new Map(),
    reviews: [],
    groups: new Map(),
    rooms: new Map(),
    messages: new Map(),
    places: new Map(),
    orders: new Map(),
    requests: new Map(),
    notifications: [],
    catalogue: [],
    giftCategories: [],
    gifts: [],
    smsCodes: new Map(),
    captchaTickets: new Map(),
    recharges: new Map(),
    files: new Map(),
    lastId: 70_000,
  }
  for (const add of steps) add(world)
  return world
}

/** In order: the later ones build on the records of the earlier. */
const steps = [
  addPeople,
  addGames,
  addClubs,
  addServices,
  addTalents,
  addReviews,
  addCatalogue,
  addHistory,
  addMessages,
]
