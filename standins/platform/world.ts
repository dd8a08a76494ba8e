import type { CatalogueItem, Gift, GiftCategory } from './records/catalogue'
import type { Club, Game, Review, Service } from './records/clubs'
import type { Message, Place } from './records/messages'
import type { Notification, Order, TalentRequest } from './records/orders'
import type { Account, Talent, User } from './records/people'
import type { Group, Room } from './records/rooms'

/**
 * Everything that the local platform knows. Records keep the names they have on the wire, so that
 * an answer is mostly the record itself; what only the server may know stands in `Account`.
 */
export interface World {
  /** Address of this platform; the records' pictures and pages lie below it. */
  origin: string
  users: Map<number, User>
  accounts: Map<number, Account>
  talents: Map<number, Talent>
  clubs: Map<number, Club>
  games: Game[]
  services: Map<number, Service>
  reviews: Review[]
  /** Messaging groups by id: rooms, club group chats and accept-order halls alike. */
  groups: Map<string, Group>
  rooms: Map<number, Room>
  /** Conversations by the ids of both people, or by "GROUP" and the group's id. */
  messages: Map<string, Message[]>
  /** How each user has left each conversation. */
  places: Map<string, Place>
  orders: Map<string, Order>
  requests: Map<number, TalentRequest>
  notifications: Notification[]
  catalogue: CatalogueItem[]
  giftCategories: GiftCategory[]
  gifts: Gift[]
  /** SMS codes on their way, by mobile number; each is good for one use. */
  smsCodes: Map<string, string>
  /** Captcha tickets that were given out and not used yet, with their random texts. */
  captchaTickets: Map<string, string>
  /** Recharge orders that wait for their payment: diamonds by order number. */
  recharges: Map<string, Recharge>
  /** Object storage, by key. */
  files: Map<string, { type: string; bytes: Buffer }>
  /** The last number given to a new record of any kind. */
  lastId: number
}

export interface Recharge {
  uid: number
  zs_amount: number
  is_paid: boolean
}
