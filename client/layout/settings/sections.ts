import { Bell, Info, Mic, Palette, Wrench } from '@lucide/vue'
import type { Component } from 'vue'
import type { SettingSection } from '../../voice/useVoiceSettingDialog'
import AboutSettingsPanel from './about/AboutSettingsPanel.vue'
import NotificationSettingsPanel from './NotificationSettingsPanel.vue'
import ThemeInteractionPanel from './ThemeInteractionPanel.vue'
import ToolboxSettingsPanel from './toolbox/ToolboxSettingsPanel.vue'
import VoiceSettingsPanel from './voice/VoiceSettingsPanel.vue'

interface Section {
  key: SettingSection
  label: string
  description: string
  icon: Component
  panel: Component
}

export const sections: readonly Section[] = [
  {
    key: 'voice',
    label: '语音设置',
    description: '设备、音量、输入模式',
    icon: Mic,
    panel: VoiceSettingsPanel,
  },
  {
    key: 'notification',
    label: '通知设置',
    description: '提示音与声音管理',
    icon: Bell,
    panel: NotificationSettingsPanel,
  },
  {
    key: 'toolbox',
    label: '工具箱',
    description: '录屏、录音、截图',
    icon: Wrench,
    panel: ToolboxSettingsPanel,
  },
  {
    key: 'theme',
    label: '主题与交互',
    description: '主题、退出和关闭行为',
    icon: Palette,
    panel: ThemeInteractionPanel,
  },
  {
    key: 'about',
    label: '关于我们',
    description: '版本、日志、开源署名',
    icon: Info,
    panel: AboutSettingsPanel,
  },
]
