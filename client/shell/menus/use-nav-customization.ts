/*
 * Holds the reader's own arrangement of the side menu in state and applies it to the catalogue.
 */
import { useState } from 'react'
import { getNavCustomization, setNavCustomization, useSyncedPreference } from '#client/core/preferences/index.ts'
import { SidebarNavCatalogue } from '#domain/navigation.ts'
import {
  applyNavCustomization,
  DEFAULT_NAV_CUSTOMIZATION,
  type NavCustomization,
  normalizeNavCustomization,
} from '#domain/preferences.ts'

export function useNavCustomization() {
  const [stored, setStored] = useState(getNavCustomization)
  // This callback is the only place that changes the state: saving and resetting below only hand
  // the preference on.
  useSyncedPreference('nav', ({ customization }) => setStored(normalizeNavCustomization(customization)))

  // The default stands in for callers only; hasCustomization still goes by what is stored.
  const customization = stored ?? DEFAULT_NAV_CUSTOMIZATION
  return {
    groups: applyNavCustomization(SidebarNavCatalogue, stored),
    customization,
    hasCustomization: Boolean(stored),
    isHidden: (id: string) => customization.hidden.includes(id),
    saveCustomization: (next: NavCustomization) => setNavCustomization(next),
    resetCustomization: () => setNavCustomization(undefined),
  }
}
