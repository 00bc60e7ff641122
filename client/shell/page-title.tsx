import { useLocation } from 'react-router'
import { cn } from '#client/ui/cn.ts'
import { useHeardPage } from './header/use-heard-page.ts'
import { SiteBranding } from './site-branding.ts'
import { useWindowTitle } from './use-window-title.ts'

interface PageTitleProps {
  /** What the window is called, where the heading greets or promises. */
  name?: string
  /** Of which site it is. */
  site?: string
  className?: string
  children: string
}

/** The heading of a page without menus: it names the window too, and has the focus after a way from another page. */
export function PageTitle({ name, site = SiteBranding.main.name, className, children }: PageTitleProps) {
  const heading = useHeardPage(useLocation().pathname, 'input, [role=dialog]')
  useWindowTitle(name ?? children, site)
  return (
    <h1 ref={heading} className={cn('outline-none', className)}>
      {children}
    </h1>
  )
}
