interface ActionMeta {
  title: string
  description: string
  confirmLabel: string
  destructive?: boolean
  /** Said after success; absent: nothing is. */
  successText?: string
}

export type OrderActionKind = keyof typeof orderActionMeta

/** What the user confirms before an order is changed. */
export const orderActionMeta = {
  accept: {
    title: '确认接单',
    description: '确定接受该订单吗？',
    confirmLabel: '确认接单',
    successText: '已接单',
  },
  refuse: {
    title: '确认拒单',
    description: '确定拒绝该订单吗？',
    confirmLabel: '确认拒单',
    destructive: true,
    successText: '已拒单',
  },
  endService: {
    title: '结束服务',
    description: '确认结束当前订单服务？需用户与所有达人均确认后订单才会完成。',
    confirmLabel: '确认结束',
    destructive: true,
  },
  cancel: {
    title: '取消订单',
    description: '待确认或待接单状态的订单可取消，确定取消该订单吗？',
    confirmLabel: '确认取消',
    destructive: true,
    successText: '订单已取消',
  },
  examReviewPass: {
    title: '确认通过',
    description: '确定将该考试订单评审为通过吗？',
    confirmLabel: '确认通过',
    successText: '已提交评审：通过',
  },
  examReviewFail: {
    title: '确认不通过',
    description: '确定将该考试订单评审为不通过吗？',
    confirmLabel: '确认不通过',
    destructive: true,
    successText: '已提交评审：不通过',
  },
} satisfies Record<string, ActionMeta>

export const actionMetaOf = (action: OrderActionKind, isCandidate: boolean): ActionMeta => ({
  ...orderActionMeta[action],
  ...(action === 'cancel' &&
    isCandidate && {
      description: '仅待接单状态的考试订单可取消，考官接单后不可取消。确定取消该订单吗？',
    }),
})
