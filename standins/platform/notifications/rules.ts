/*
 * Puts new notices at the front of the world's list, so that readers find the latest first, and
 * can post a message with the title besides.
 */
import { beijingTime } from '../clock'
import { post } from '../messaging/delivery'
import type { World } from '../world'
import type { Notification } from './records'

type News = Pick<Notification, 'uid' | 'title' | 'content'> & Partial<Notification>

export function addNotification(world: World, news: News) {
  // The news is spread last, so its is_read or created_at replaces the default.
  world.notifications.unshift({
    id: ++world.lastId,
    type: 'system',
    is_read: 0,
    created_at: beijingTime(),
    jump_type: 'none',
    jump_id: '',
    role: '',
    extra: {},
    ...news,
  })
}

/** Adds to somebody's notices, and writes to them that there is something new. */
export function notify(world: World, news: News, signal?: object) {
  addNotification(world, news)
  post(world, { uid: news.uid, text: news.title, signal })
}
