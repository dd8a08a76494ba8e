import { defineStore } from 'pinia'
import { ref } from 'vue'

export type SettingSection = 'voice' | 'notification' | 'toolbox' | 'theme' | 'about'

/** The settings dialog of this page, for whoever opens it. */
export const useVoiceSettingDialog = defineStore('voiceSettingDialog', () => {
  const settingOpen = ref(false)
  const settingSection = ref<SettingSection>('voice')

  /** Without a section, the dialog shows the one that was seen last. */
  function openSetting(section?: SettingSection): void {
    if (section) settingSection.value = section
    settingOpen.value = true
  }

  return { settingOpen, settingSection, openSetting }
})
