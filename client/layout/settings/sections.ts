import { Bell, Info, Mic, Palette, Wrench } from '@lucide/vue'
import { type Component, defineAsyncComponent } from 'vue'
import type { SettingSection } from '@/client/core/dialogs/useVoiceSettingDialog'

interface Section {
  key: SettingSection
  label: string
  description: string
  icon: Component
  panel: Component
}

/** A panel is loaded when it is first looked at: the main window starts without them. */
export const sections: readonly Section[] = [
  {
    key: 'voice',
    label: '语音设置',
    description: '设备、音量、输入模式',
    icon: Mic,
    panel: defineAsyncComponent(() => import('./voice/VoiceSettingsPanel.vue')),
  },
  {
    key: 'notification',
    label: '通知设置',
    description: '提示音与声音管理',
    icon: Bell,
    panel: defineAsyncComponent(() => import('./NotificationSettingsPanel.vue')),
  },
  {
    key: 'toolbox',
    label: '工具箱',
    description: '录屏、录音、截图',
    icon: Wrench,
    panel: defineAsyncComponent(() => import('./toolbox/ToolboxSettingsPanel.vue')),
  },
  {
    key: 'theme',
    label: '主题与交互',
    description: '主题、退出和关闭行为',
    icon: Palette,
    panel: defineAsyncComponent(() => import('./ThemeInteractionPanel.vue')),
  },
  {
    key: 'about',
    label: '关于我们',
    description: '版本、日志、开源署名',
    icon: Info,
    panel: defineAsyncComponent(() => import('./about/AboutSettingsPanel.vue')),
  },
]
