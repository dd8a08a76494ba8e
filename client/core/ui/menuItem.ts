import type { Component } from 'vue'

export interface MenuItem {
  label: string
  icon?: Component
  danger?: boolean
  disabled?: boolean
  /** Drawn with a rule above it. */
  newGroup?: boolean
  onSelect: () => void
}
