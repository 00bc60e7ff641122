import type { ReactNode } from 'react'
import { useNavigate, useParams } from 'react-router'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { SettingsNavigation, type SettingsSection } from './settings-navigation.tsx'
import { addressOfSetting, sectionsAround } from './settings-sections.ts'

interface SettingsLayoutProps {
  title: string
  sections: readonly SettingsSection[]
  defaultTab: string
  /** Without a slash at its end; the tab follows it in the address. */
  basePath: string
  children: ReactNode
}

/** A page's own sections amid those of all settings, so that people find on from each to every other. */
export function SettingsLayout({ title, sections, defaultTab, basePath, children }: SettingsLayoutProps) {
  const { tab } = useParams()
  const navigate = useNavigate()
  const visitor = useNavContext()
  const isOwn = (id: string) => sections.some(({ tabs }) => tabs.some((one) => one.id === id))
  return (
    <SettingsNavigation
      label={title}
      sections={sectionsAround(sections, visitor)}
      current={tab ?? defaultTab}
      onChoose={(id) => void navigate(isOwn(id) ? `${basePath}/${id}` : addressOfSetting(id))}
    >
      {children}
    </SettingsNavigation>
  )
}
