/*
 * Draws one product page inside an imitation window, for the web or the desktop. The caller owns
 * the open module and the chosen task: a click in the sidebar goes out through `onSelectModule`,
 * and the new module comes back in as a prop. The platform changes nothing but the title bar,
 * which shows an address or the product's name with the page's label.
 */
import { DemoPageLayout } from '../pages/demo-page-layout.tsx'
import type { DemoAction, DemoModule, DemoShellConfig } from '../records.ts'
import { AddressField, DemoPageFrame, DemoSidebar, WindowFrame } from './window-frame.tsx'

interface ProductExperienceShellProps {
  platform: 'web' | 'desktop'
  module: DemoModule
  activeTaskIndex: number | null
  config: DemoShellConfig
  onSelectModule: (id: string) => void
  onSelectTask: (index: number) => void
  onAction: (action: DemoAction) => void
}

/**
 * `platform` and `onSelectModule` are taken out here, so `page` hands on just the module, the
 * active task and the two page callbacks.
 */
export const ProductExperienceShell = ({ platform, config, onSelectModule, ...page }: ProductExperienceShellProps) => {
  const { module } = page
  return (
    <WindowFrame
      config={config}
      className="h-full"
      titleBar={
        platform === 'web' ? (
          <AddressField config={config} module={module} />
        ) : (
          <span className="absolute inset-x-20 truncate text-center">
            {config.productName} Desktop · {module.sidebarLabel}
          </span>
        )
      }
      sidebar={
        <DemoSidebar
          config={config}
          selectedId={module.id}
          isCurrent={({ moduleId }) => moduleId === module.id}
          opens="Open product page: "
          onSelectModule={onSelectModule}
        />
      }
    >
      <DemoPageFrame config={config} module={module} heading="h3">
        <DemoPageLayout demoConfig={config} {...page} />
      </DemoPageFrame>
    </WindowFrame>
  )
}
