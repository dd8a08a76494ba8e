import { app } from 'electron'

const timers = 'disable-background-timer-throttling'
const pages = 'disable-renderer-backgrounding'
const coveredWindows = 'disable-backgrounding-occluded-windows'
const disabledFeatures = 'disable-features'
const powerEfficiencyMode = 'UseEcoQoSForBackgroundProcess'
const clickBeforeCapture = 'GetDisplayMediaRequiresUserActivation'

/**
 * Voice, messages and order alerts go on while the user plays in front of the client, and a shared
 * screen is recorded from its first picture on, long after the click that started it.
 */
export function liftBackgroundThrottling(): void {
  const { commandLine } = app
  for (const name of [timers, pages, coveredWindows]) commandLine.appendSwitch(name)
  // A second value would take the place of the first.
  const features = [commandLine.getSwitchValue(disabledFeatures)].filter(Boolean)
  features.push(powerEfficiencyMode, clickBeforeCapture)
  commandLine.appendSwitch(disabledFeatures, features.join(','))
}

/** What is in force, read back from the process's own switches. */
export function throttlingExemptions() {
  const { commandLine } = app
  return {
    timerThrottlingDisabled: commandLine.hasSwitch(timers),
    rendererBackgroundingDisabled: commandLine.hasSwitch(pages),
    occludedWindowsDisabled: commandLine.hasSwitch(coveredWindows),
    powerEfficiencyModeDisabled: commandLine
      .getSwitchValue(disabledFeatures)
      .split(',')
      .includes(powerEfficiencyMode),
  }
}
