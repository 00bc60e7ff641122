import { useEffect, useState } from 'react'
import { getNavCustomization, setNavCustomization } from '#client/core/preferences/index.ts'
import { SidebarNavCatalogue } from '#domain/navigation.ts'
import { applyNavCustomization, DEFAULT_NAV_CUSTOMIZATION, type NavCustomization } from '#domain/preferences.ts'

export function useNavCustomization() {
  const [stored, setStored] = useState(getNavCustomization)

  useEffect(() => {
    const follow = (event: Event) =>
      setStored((event as CustomEvent<{ customization?: NavCustomization } | null>).detail?.customization)
    window.addEventListener('zelm:preferences-nav-synced', follow)
    return () => window.removeEventListener('zelm:preferences-nav-synced', follow)
  }, [])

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
