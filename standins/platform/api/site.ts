/*
 * Answers the calls that work before anybody has signed in: site settings, country codes, regions,
 * the upload signature and the catalogue. Nothing in the world is changed by the handlers
 * themselves, and links are built on world.origin so that they follow the address it runs under.
 */
import { uploadSign } from '../outside/storage'
import { countryCodes } from '../seed/countries'
import { regionsBelow } from '../seed/regions'
import type { Calls } from './call'

/** The calls that need no session. */
export const siteCalls: Calls = {
  'GET /index/siteConfig': ({ world }) => {
    // One help page serves all topics and tells them apart by the type in its query.
    const help = (type: string) => `${world.origin}/api/help/index.html?type=${type}`
    return {
      helps: {
        agreement: help('agreement'),
        privacy: help('privacy'),
        wallet: help('wallet'),
        xbtx: help('xbtx'),
        dckxy: help('dckxy'),
        activity: `${world.origin}/pages/activity`,
      },
      settlein: `${world.origin}/pages/settle-in`,
      ml2zs: 1,
      ml2rmb: 0.1,
    }
  },

  'GET /index/countryCodes': ({ world }) =>
    countryCodes.map(([code, name, name_en], place) => ({
      name,
      name_en,
      code,
      icon: `${world.origin}/images/flag/${place}.svg`,
    })),

  'GET /index/regions': ({ input }) => regionsBelow(input.number('pid')),

  'GET /index/uploadSign': ({ world }) => uploadSign(world),

  'GET /catalog/published': ({ world }) => ({
    updated_at: '2026-01-01 00:00:00',
    items: world.catalogue,
  }),
}
