import type { Reactive } from 'vue'
import type { useClubPlaceOrderForm } from './useClubPlaceOrderForm'

/** The way to a service: each step has options once the one before it is taken. */
export const serviceSteps = (order: Reactive<ReturnType<typeof useClubPlaceOrderForm>>) =>
  (
    [
      ['游戏模式', 'selectedModeId', order.modeOptions],
      ['等级段位', 'selectedLevelId', order.levelOptions],
      ['服务类型', 'selectedServiceId', order.serviceOptions],
    ] as const
  ).map(([name, field, nodes]) => ({
    name,
    field,
    options: nodes.map(({ id, name: option, description }) => ({
      value: id,
      label: [option, description].filter(Boolean).join(' · '),
    })),
  }))
