import { initialCalls } from './api/control'
import { initialManners } from './api/manners'
import { initialAppearance, initialCatalogue } from './appearance/records'
import { initialChannels } from './channels/records'
import { initialClubs, initialFollowedClubs } from './clubs/records'
import { initialGifts, initialReceivedGifts } from './gifts/records'
import { initialChatApplications, initialGroupChats } from './group-chats/records'
import { initialHome } from './home/records'
import { Clients } from './messaging/Clients'
import { initialMessaging } from './messaging/records'
import { initialNotices } from './notices/records'
import { initialNotifications } from './notifications/records'
import { initialOrders } from './orders/records'
import { initialCaptcha } from './outside/captcha'
import { initialPhone } from './outside/phone'
import { initialStorage } from './outside/storage'
import { initialUpdate } from './outside/updates'
import { initialPeople, initialProfile } from './people/records'
import { initialRankMode, initialRanks } from './ranks/records'
import { MediaRooms } from './realtime/MediaRooms'
import { initialRequests } from './requests/records'
import { initialReviews } from './reviews/records'
import { initialRooms } from './rooms/records'
import { initialScreenShares, initialSharePackage } from './screen-shares/records'
import { initialServices } from './services/records'
import { initialShop } from './shop/records'
import { initialAccess, initialSignIn } from './sign-in/records'
import { initialOwnedCards, initialStoreCards } from './store-cards/records'
import { initialFollowedTalents, initialTalents } from './talents/records'
import { initialTeammates } from './teammates/records'
import { initialVouchers } from './vouchers/records'
import { initialRecharges, initialWallet } from './wallet/records'
import { initialWithdrawals } from './withdrawals/records'

/**
 * Everything that the local platform knows; each topic brings its part. Records keep the names they
 * have on the wire, so that an answer is mostly the record itself.
 */
export const initialWorld = (
  origin: string,
  clients = new Clients(),
  media = new MediaRooms(),
) => ({
  /** Address of this platform; the records' pictures and pages lie below it. */
  origin,
  /** Who is connected to messaging; they stay when the rest begins anew. */
  clients,
  /** The realtime rooms, which stay as well. */
  media,
  /** The last number given to a new record of any kind. */
  lastId: 70_000,
  ...initialCalls(),
  ...initialCaptcha(),
  ...initialCatalogue(),
  ...initialChannels(),
  ...initialClubs(),
  ...initialGifts(),
  ...initialGroupChats(),
  ...initialHome(),
  ...initialManners(),
  ...initialMessaging(),
  ...initialNotices(),
  ...initialNotifications(),
  ...initialOrders(),
  ...initialPeople(),
  ...initialPhone(),
  ...initialRanks(),
  ...initialRecharges(),
  ...initialRequests(),
  ...initialReviews(),
  ...initialRooms(),
  ...initialScreenShares(),
  ...initialServices(),
  ...initialShop(),
  ...initialSignIn(),
  ...initialStorage(),
  ...initialStoreCards(),
  ...initialTalents(),
  ...initialUpdate(),
})

export type World = ReturnType<typeof initialWorld>

/** What only its owner and the server know of a user; here, too, each topic brings its part. */
export const initialAccount = () => ({
  ...initialAccess(),
  ...initialAppearance(),
  ...initialChatApplications(),
  ...initialFollowedClubs(),
  ...initialFollowedTalents(),
  ...initialOwnedCards(),
  ...initialProfile(),
  ...initialRankMode(),
  ...initialReceivedGifts(),
  ...initialSharePackage(),
  ...initialTeammates(),
  ...initialVouchers(),
  ...initialWallet(),
  ...initialWithdrawals(),
})

export type Account = ReturnType<typeof initialAccount>
