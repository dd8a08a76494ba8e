/*
 * Importing this module makes new connections go through the platform instead of staying within
 * the process.
 */
import { service, throughPlatform } from './service'

service.connect = throughPlatform

export { TrtcCloud } from './TrtcCloud'
