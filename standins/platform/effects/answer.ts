/*
 * Serves the effects as files: the name picks a scene, the extension a drawer, and the result is
 * kept for later requests.
 */
import { type Exchange, send } from '../http'
import { entranceScenes } from './entrances'
import { giftScenes } from './gifts'
import { drawPreview, drawStill } from './preview'
import { type Scene, toMovie } from './stage'
import { writeSvga } from './svga'
import { vehicleScenes } from './vehicles'

const scenes: Record<string, Scene> = { ...giftScenes, ...entranceScenes, ...vehicleScenes }

/**
 * Holds the content type beside the drawer, so one lookup settles both.
 */
const drawers: Record<string, [type: string, draw: (scene: Scene) => Promise<Buffer>]> = {
  svga: ['application/octet-stream', async (scene) => writeSvga(await toMovie(scene))],
  webp: ['image/webp', drawPreview],
  png: ['image/png', drawStill],
}

/**
 * Keeps promises rather than buffers, so requests that arrive during a drawing share it. Keys are
 * whole file names, stored only after the 404 check.
 */
const drawn = new Map<string, Promise<Buffer>>()

/** "NAME.svga" is an animation, ".webp" its small version for catalogues, ".png" one moment of it. */
export async function answerEffect({ response, rest }: Exchange) {
  const [name = '', extension = ''] = rest.split('.')
  const scene = scenes[name]
  const [type, draw] = drawers[extension] ?? []
  if (!scene || !type || !draw) return send(response, 404, 'text/plain', '')
  const file = drawn.get(rest) ?? draw(scene)
  drawn.set(rest, file)
  response.setHeader('cache-control', 'max-age=3600')
  send(response, 200, type, await file)
}
