export type SvgaMovie = Awaited<ReturnType<typeof readSvga>>
type Bytes = Uint8Array<ArrayBuffer>
type Matrix = [a: number, b: number, c: number, d: number, x: number, y: number]

/** A file of one megabyte may hold a thousand. */
const mostBytes = 64 * 1024 * 1024

async function unpack(file: ReadableStream<Bytes>): Promise<Bytes> {
  const chunks: Bytes[] = []
  let size = 0
  for await (const chunk of file.pipeThrough(new DecompressionStream('deflate'))) {
    size += chunk.length
    if (size > mostBytes) throw new Error('The SVGA file is too large')
    chunks.push(chunk)
  }
  return new Uint8Array(await new Blob(chunks).arrayBuffer())
}

/** Reads an SVGA file: one protobuf message, compressed with zlib. */
export async function readSvga(file: ReadableStream<Bytes>) {
  const movie = new Message(await unpack(file))
  const [width, height, frameRate, frameCount] = movie.message(2).numbers()
  const sprites = movie.messages(4).map(readSprite)
  const mattes = sprites.filter(({ imageKey }) => imageKey.endsWith('.matte'))
  return {
    width,
    height,
    frameRate,
    frameCount,
    /** Pictures by key; a sound may stand among them. */
    images: new Map(movie.messages(3).map((entry) => [entry.text(1), entry.bytes(2)])),
    /** The lowest first. */
    sprites: sprites.filter((sprite) => !mattes.includes(sprite)),
    /** By image key. They aren't seen: a sprite that names one shows only where that one lies. */
    mattes: new Map(mattes.map((matte) => [matte.imageKey, matte])),
  }
}

export type SvgaSprite = ReturnType<typeof readSprite>
const readSprite = (sprite: Message) => ({
  imageKey: sprite.text(1),
  matteKey: sprite.text(3),
  frames: readFrames(sprite.messages(2)),
})

function readFrames(messages: Message[]): Frame[] {
  let former: Frame | undefined
  return messages.map((message) => {
    former = new Frame(message, former)
    return former
  })
}

/** How a sprite stands at one moment. Read when it's drawn: all at once, they hold the page up. */
class Frame {
  private ownShapes?: ReturnType<typeof readShape>[]

  constructor(
    private readonly message: Message,
    private readonly former?: Frame,
  ) {}

  get alpha() {
    return this.message.number(1)
  }

  get layout() {
    const [, , width, height] = this.message.message(2).numbers()
    return { width, height }
  }

  get transform() {
    return readMatrix(this.message, 3)
  }

  get clip() {
    const path = this.message.text(4)
    return path ? new Path2D(path) : undefined
  }

  get shapes(): ReturnType<typeof readShape>[] {
    const shapes = this.message.messages(5)
    // Kind 3 keeps those of the frame before.
    const kept = shapes[0]?.number(1) === 3 ? this.former?.shapes : undefined
    this.ownShapes ??= kept ?? shapes.map(readShape)
    return this.ownShapes
  }
}

function readShape(shape: Message) {
  const style = shape.message(10)
  return {
    path: readPath(shape),
    transform: readMatrix(shape, 11),
    /** Named as a canvas names them. */
    style: {
      fillStyle: readColour(style, 1),
      strokeStyle: readColour(style, 2),
      lineWidth: style.number(3),
      lineCap: ['butt', 'round', 'square'][style.number(4)],
      lineJoin: ['miter', 'round', 'bevel'][style.number(5)],
      miterLimit: style.number(6),
    },
  }
}

function readPath(shape: Message): Path2D {
  const kind = shape.number(1)
  if (kind === 0) return new Path2D(shape.message(2).text(1))
  const path = new Path2D()
  const [x, y, width, height, corner] = shape.message(kind === 1 ? 3 : 4).numbers()
  if (kind === 1) path.roundRect(x, y, width, height, corner)
  else path.ellipse(x, y, width, height, 0, 0, 2 * Math.PI)
  return path
}

/** Without a matrix nothing moves; a number left out of a matrix is 0. */
function readMatrix(message: Message, field: number): Matrix {
  return message.messages(field)[0]?.numbers() ?? [1, 0, 0, 1, 0, 0]
}

function readColour(style: Message, field: number): string {
  const [r, g, b, a] = style.message(field).numbers()
  return `rgba(${r * 255}, ${g * 255}, ${b * 255}, ${a})`
}

type Fields = Map<number, (number | Bytes)[]>

/** A protobuf message. A field that it doesn't hold reads as 0, blank or empty. */
class Message {
  private known?: Fields

  constructor(private readonly content: Bytes) {}

  private valuesOf(field: number): (number | Bytes)[] {
    this.known ??= readFields(this.content)
    return this.known.get(field) ?? []
  }

  number(field: number): number {
    return Number(this.valuesOf(field).at(-1) ?? 0)
  }

  /** Fields 1 to 6, as matrices, boxes and colours fill them. */
  numbers(): Matrix {
    return [1, 2, 3, 4, 5, 6].map((field) => this.number(field)) as Matrix
  }

  bytes(field: number): Bytes {
    return (this.valuesOf(field).at(-1) ?? new Uint8Array()) as Bytes
  }

  text(field: number): string {
    return new TextDecoder().decode(this.bytes(field))
  }

  message(field: number): Message {
    return new Message(this.bytes(field))
  }

  messages(field: number): Message[] {
    return this.valuesOf(field).map((value) => new Message(value as Bytes))
  }
}

function readFields(bytes: Bytes): Fields {
  const fields: Fields = new Map()
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  let at = 0
  const readInteger = () => {
    for (let value = 0, scale = 1; ; scale *= 128) {
      const byte = view.getUint8(at++)
      value += (byte & 127) * scale
      if (byte < 128) return value
    }
  }
  while (at < bytes.length) {
    const tag = readInteger()
    const [field, kind] = [Math.floor(tag / 8), tag % 8]
    let value: number | Bytes
    if (kind === 0) value = readInteger()
    else {
      const length = kind === 5 ? 4 : kind === 1 ? 8 : readInteger()
      value = kind === 5 ? view.getFloat32(at, true) : bytes.subarray(at, at + length)
      at += length
    }
    const values = fields.get(field) ?? []
    fields.set(field, values)
    values.push(value)
  }
  if (at > bytes.length) throw new Error('The SVGA file is damaged')
  return fields
}
