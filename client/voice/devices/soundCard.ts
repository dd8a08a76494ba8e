const externalSoundCardKeywords = [
  'USB',
  'Sound Card',
  'Audio Interface',
  'Focusrite',
  'Steinberg',
  'YAMAHA',
  'Roland',
  'Behringer',
  'PreSonus',
  'MOTU',
  'RME',
  'Universal Audio',
  'iCON',
  'Audient',
  '声卡',
  'External',
  'ASIO',
]

export function looksLikeSoundCard(deviceName: string): boolean {
  const name = deviceName.toLowerCase()
  return externalSoundCardKeywords.some((keyword) => name.includes(keyword.toLowerCase()))
}
