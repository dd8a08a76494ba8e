import type { ScreenShareQuality, ScreenShareState } from '@/shared/ipc/TrtcIpc'
import { SCREEN_SHARE_RESOLUTION_LABELS as labels } from './screenShareCapability'

/** Somebody shares, or is about to, or still does. */
export const isShareActive = ({ ownerUserId, phase }: ScreenShareState): boolean =>
  ownerUserId !== null && ['starting', 'sharing', 'stopping'].includes(phase)

/** Another text with every new picture; empty while there is none. */
const pictureOf = ({ phase, ownerUserId, local, startedAt }: ScreenShareState) =>
  phase === 'sharing' && ownerUserId ? `${ownerUserId}:${local}:${startedAt}` : ''

/**
 * What a new state of the engine brings for a screen that stood at the old one. The same state may
 * come twice, and a state in which only a list of people differs brings nothing.
 */
export function applyShareState(old: ScreenShareState, next: ScreenShareState) {
  const isOver = isShareActive(old) && !isShareActive(next)
  const hasFailed = next.phase === 'error' && old.phase !== 'error'
  const picture = pictureOf(next)
  return {
    hasPicture: picture !== '',
    /** What the page shows belongs to a picture that has gone. */
    isViewStale: isOver || (picture !== '' && picture !== pictureOf(old)),
    closesView: isOver || hasFailed,
    hasFailed,
    endsLocalShare: isShareActive(old) && old.local && !next.local,
    confirmedQuality: isNewlyConfirmed(old, next) ? next.quality : undefined,
  }
}

const isNewlyConfirmed = ({ quality: known }: ScreenShareState, { quality }: ScreenShareState) =>
  quality?.phase === 'confirmed' &&
  !(known?.phase === 'confirmed' && known.session === quality.session)

/** A lower frame rate alone is nothing to tell: it changes with the load. */
export const fallbackNotice = (quality: ScreenShareQuality): string =>
  quality.activeResolution === quality.requestedResolution
    ? ''
    : `当前环境不支持 ${labels[quality.requestedResolution]}，已自动回退到 ${labels[quality.activeResolution]}`
