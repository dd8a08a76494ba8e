import type { Rectangle } from 'electron'
import type { FloatingMember } from '@/shared/ipc/floatingPayload'

export const floatingWidth = 180
export const emptyFloatingHeight = 80

const memberHeight = 48
const padding = 8

export const tallestFloating = (workArea: Rectangle): number => Math.floor(workArea.height * 0.8)

/** At the screen's left edge, as high as the members who are on a mic need. */
export function floatingBounds(workArea: Rectangle, members: FloatingMember[]): Rectangle {
  const onMic = members.filter((member) => member.onMic === true).length
  const height =
    onMic === 0
      ? emptyFloatingHeight
      : Math.min(onMic * memberHeight + padding, tallestFloating(workArea))
  return {
    x: workArea.x,
    y: workArea.y + Math.floor((workArea.height - height) / 2),
    width: floatingWidth,
    height,
  }
}
