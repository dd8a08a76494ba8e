/*
 * Builds the starting world by running a fixed list of seeding functions over a fresh one. Each
 * gets the same world and changes it in place, so what one hands to the next is the records it
 * leaves there. A wrong order needn't fail loudly: addSharePackages skips uids without an account,
 * so if it ran before the accounts exist they would simply keep their defaults.
 */
import { addCatalogue } from './appearance/seed'
import { addChannels } from './channels/seed'
import { addClubs } from './clubs/seed'
import { addGifts } from './gifts/seed'
import { addGroupChats } from './group-chats/seed'
import { addHalls } from './hall/seed'
import { addFeed } from './home/seed'
import { addRoomChats } from './messaging/roomChats'
import { addMessages } from './messaging/seed'
import { addNotices } from './notices/seed'
import { addNotifications } from './notifications/seed'
import { addOrderRoomGuests } from './orders/roomGuests'
import { addOrders } from './orders/seed'
import { addPeople } from './people/seed'
import { addRankModes } from './ranks/seed'
import { addRequests } from './requests/seed'
import { addReviews } from './reviews/seed'
import { addSharePackages } from './screen-shares/seed'
import { addGames, addServices } from './services/seed'
import { addShop } from './shop/seed'
import { addStoreCards } from './store-cards/seed'
import { addTalents } from './talents/seed'
import { addTeammates } from './teammates/seed'
import { addVouchers } from './vouchers/seed'
import { addBankCards, addWalletLogs } from './wallet/seed'
import { addWithdrawals } from './withdrawals/seed'
import { initialWorld } from './world'

/** In order: the later ones build on the records of the earlier. */
const steps = [
  addPeople,
  addRankModes,
  addSharePackages,
  addGames,
  addClubs,
  addGroupChats,
  addNotices,
  addHalls,
  addChannels,
  addStoreCards,
  addServices,
  addTalents,
  addTeammates,
  addCatalogue,
  addShop,
  addGifts,
  addFeed,
  addOrders,
  addReviews,
  addRequests,
  addVouchers,
  addBankCards,
  addWalletLogs,
  addWithdrawals,
  addNotifications,
  addMessages,
  addRoomChats,
  addOrderRoomGuests,
]

/** The world as it stands when the platform starts. */
export function seedWorld(...start: Parameters<typeof initialWorld>) {
  // Takes whatever initialWorld takes, so a new parameter there needs no change here.
  const world = initialWorld(...start)
  // Return values are dropped and nothing is awaited, so a step has to finish its work before it
  // returns.
  for (const add of steps) add(world)
  return world
}
