export { MediaRooms } from '../platform/realtime/MediaRooms'
export { inProcess, service, throughPlatform } from './service'
export { TrtcCloud } from './TrtcCloud'
