import type { ShallowUnwrapRef } from 'vue'
import type { useClubPlaceOrderFlow } from './useClubPlaceOrderFlow'

/** What the waiting step shows of a flow. */
export const waitingStepProps = (
  flow: ShallowUnwrapRef<ReturnType<typeof useClubPlaceOrderFlow>>,
) => ({
  requestId: flow.currentRequestId,
  requestDetail: flow.requestDetail,
  requestRemainingSeconds: flow.requestRemainingSeconds,
  acceptedTalents: flow.acceptedTalents,
  selectedTalentUids: flow.selectedTalentUids,
  teammatePickMap: flow.teammatePickMap,
  companionCount: flow.companionCount,
  selectedCount: flow.selectedCount,
  selectedParticipantCount: flow.selectedParticipantCount,
  canPickTeammate: flow.canPickTeammate,
  canConfirmSelect: flow.canConfirmSelect,
  submitting: flow.submitting,
  cancelling: flow.cancelling,
  hallJoining: flow.hallJoining,
})
