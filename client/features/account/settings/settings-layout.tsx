import type { ReactNode } from 'react'
import { useNavigate, useParams } from 'react-router'
import { PageContainer } from '#client/ui/page-container.tsx'
import { SettingsNavigation, type SettingsSection } from './settings-navigation.tsx'

interface SettingsLayoutProps {
  title: string
  sections: readonly SettingsSection[]
  defaultTab: string
  /** Without a slash at its end; the tab follows it in the address. */
  basePath: string
  children: ReactNode
}

/** Titled sections of tabs beside the content, which the page chooses by the address. */
export function SettingsLayout({ title, sections, defaultTab, basePath, children }: SettingsLayoutProps) {
  const { tab } = useParams()
  const navigate = useNavigate()
  return (
    <PageContainer>
      {/* On phones the header has it right above. */}
      <h1 className="max-md:sr-only">{title}</h1>
      <SettingsNavigation
        label={title}
        sections={sections}
        current={tab ?? defaultTab}
        onChoose={(id) => void navigate(`${basePath}/${id}`)}
      >
        {children}
      </SettingsNavigation>
    </PageContainer>
  )
}
