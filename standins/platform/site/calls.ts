/*
 * Answers the general questions of a client: help addresses and rates, country codes, regions and
 * the signature for an upload. Except for the regions, the calls are given the world, whose origin
 * goes into the links so that they lead back to this platform.
 */
import { type Calls, open } from '../api/call'
import { helpTitles } from '../outside/pages'
import { uploadSign } from '../outside/storage'
import { charmRates } from '../wallet/rates'
import { countryCodes } from './countries'
import { regionsBelow } from './regions'

export const siteCalls: Calls = {
  'GET /index/siteConfig': open(({ world }) => {
    // One page serves all help texts and tells them apart by `type`, so each key of `helpTitles`
    // gives a link.
    const help = (type: string) => `${world.origin}/api/help/index.html?type=${type}`
    return {
      helps: {
        ...Object.fromEntries(Object.keys(helpTitles).map((type) => [type, help(type)])),
        activity: `${world.origin}/pages/activity`,
      },
      settlein: `${world.origin}/pages/settle-in`,
      ...charmRates,
    }
  }),

  'GET /index/countryCodes': open(({ world }) =>
    countryCodes.map(([code, name, name_en], place) => ({
      name,
      name_en,
      code,
      icon: `${world.origin}/images/flag/${place}.svg`,
    })),
  ),

  'GET /index/regions': open(({ input }) => regionsBelow(input.number('pid'))),

  'GET /index/uploadSign': open(({ world }) => uploadSign(world)),
}
