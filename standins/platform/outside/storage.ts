/*
 * Plays an object store that lives in memory. A client first gets a signed policy from uploadSign,
 * then posts a multipart form whose signature answerStorage recomputes from the policy field, so
 * no issued policy has to be remembered. An accepted file goes into world.files under its key, and
 * later reads take it from there, whole or in part. A switch on the world makes posts fail while
 * reads go on working.
 */
import { createHmac, randomUUID } from 'node:crypto'
import { beijingTime } from '../clock'
import { type Exchange, readBody, send } from '../http'
import type { World } from '../world'

export const initialStorage = () => ({
  /** Object storage, by key. */
  files: new Map<string, { type: string; bytes: Buffer }>(),
  /** It answers 403 while this is set. */
  storageRefuses: false,
})

export const storageControl = (world: World) => ({
  storage: ({ refuses }: { refuses: boolean }) => {
    world.storageRefuses = refuses
  },
})

const signatureOf = (policy: string) =>
  createHmac('sha256', 'local storage').update(policy).digest('hex')

/** The signed policy with which a page may post one file. */
export function uploadSign({ origin }: World) {
  const policy = Buffer.from(randomUUID()).toString('base64')
  // The day, without its dashes, goes into the folder, the credential and the date, so the three
  // agree.
  const day = beijingTime().slice(0, 10).replaceAll('-', '')
  return {
    accessid: 'local',
    policy,
    signature: signatureOf(policy),
    host: `${origin}/storage`,
    dir: `uploads/${day}`,
    expire: Math.floor(Date.now() / 1000) + 300,
    x_oss_signature_version: 'local-1',
    x_oss_credential: `local/${day}`,
    x_oss_date: `${day}T000000Z`,
  }
}

/** Fields after the file are ignored, so it has to come last. */
const fieldOrder = [
  'success_action_status',
  'policy',
  'x-oss-signature',
  'x-oss-signature-version',
  'x-oss-credential',
  'x-oss-date',
  'key',
  'file',
]

/** Object storage: takes signed form posts and serves the files afterwards. */
export async function answerStorage(exchange: Exchange, world: World) {
  const { request, response, rest } = exchange
  if (request.method === 'OPTIONS') {
    // Pages that follow an upload's progress ask before they post.
    response.writeHead(204).end()
    return
  }
  // Whatever is neither OPTIONS nor POST counts as a read of the key in the rest of the path.
  if (request.method !== 'POST') {
    const file = world.files.get(rest)
    if (file) sendPart(exchange, file)
    else refuse(exchange, 404, 'NoSuchKey')
    return
  }

  const fields = readForm(await readBody(request), request.headers['content-type'] ?? '')
  const textOf = (name: string) =>
    fields.find((field) => field.name === name)?.bytes.toString() ?? ''
  const file = fields.at(-1)
  // The switch comes first, so while it is set even a malformed or wrongly signed form gets
  // AccessDenied.
  if (world.storageRefuses) refuse(exchange, 403, 'AccessDenied')
  else if (fields.map(({ name }) => name).join() !== fieldOrder.join() || !file) {
    // The names are compared as one joined string, so a missing, extra or swapped field is
    // refused. An empty form fails here too.
    refuse(exchange, 400, 'InvalidArgument')
  } else if (textOf('x-oss-signature') !== signatureOf(textOf('policy'))) {
    refuse(exchange, 403, 'SignatureDoesNotMatch')
  } else {
    // A second post with the same key replaces the first file.
    world.files.set(textOf('key'), file)
    // Number('') is 0, so an empty status falls back to 204, while "201" is answered as 201.
    response.writeHead(Number(textOf('success_action_status')) || 204).end()
  }
}

/** Players of videos ask for the part that they need. */
function sendPart(
  { request, response }: Exchange,
  { type, bytes }: { type: string; bytes: Buffer },
) {
  // Only a single range with a start matches. Without one, or with a form such as "bytes=-500",
  // from is undefined and the whole file goes out with 200.
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(request.headers.range ?? '') ?? []
  if (from === undefined) return send(response, 200, type, bytes)
  const start = Number(from)
  // The end of a range is inclusive but that of subarray is not, hence the + 1. Subarray also
  // stops at the end of the file, so the real end is taken from the part: "bytes=200-999" of 250
  // bytes gives 50 bytes and "bytes 200-249/250".
  const part = bytes.subarray(start, to ? Number(to) + 1 : undefined)
  const end = start + part.length - 1
  response.setHeader('content-range', `bytes ${start}-${end}/${bytes.length}`)
  send(response, 206, type, part)
}

const refuse = ({ response }: Exchange, status: number, code: string) =>
  send(
    response,
    status,
    'application/xml',
    `<?xml version="1.0" encoding="UTF-8"?><Error><Code>${code}</Code></Error>`,
  )

/** The parts of a multipart form, in their order. */
function readForm(body: Buffer, contentType: string) {
  const boundary = `--${/boundary=(.+)$/.exec(contentType)?.[1]}`
  const fields: { name: string; type: string; bytes: Buffer }[] = []
  let start = body.indexOf(boundary)
  for (;;) {
    // The line break before a boundary belongs to the delimiter, so it is left out of the file's
    // bytes. The closing boundary ends the last part, and the search after it finds nothing, which
    // ends the loop.
    const end = body.indexOf(`\r\n${boundary}`, start + 1)
    if (start < 0 || end < 0) return fields
    // An empty line separates a part's headers from its content; the + 4 below skips its four
    // bytes.
    const headEnd = body.indexOf('\r\n\r\n', start)
    const head = body.subarray(start, headEnd).toString()
    fields.push({
      name: /name="([^"]*)"/.exec(head)?.[1] ?? '',
      type: /content-type: (.+)/i.exec(head)?.[1] ?? 'application/octet-stream',
      bytes: body.subarray(headEnd + 4, end),
    })
    // Skips the line break, so that start points at a boundary again.
    start = end + 2
  }
}
