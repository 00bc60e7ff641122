/*
 * Draws the sidebar of the US tax site: a header that names the open company and leads to the
 * first page, the menu groups, and links at the foot. Without an open company the header shows the
 * product and country labels of the US site. What is offered also depends on the build, which may
 * lack the landing page, and on the account, since the foot lists the companies only for somebody
 * signed in.
 */
import { Link, useLocation } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { RegionalSites } from '#client/core/sites.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { workspaceDisplayName } from '#client/features/workspaces/index.ts'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { hasOpenPage } from '#client/shell/pages.ts'
import { SidebarNavGroups } from '#client/shell/sidebar/sidebar-nav-groups.tsx'
import { SidebarNavList } from '#client/shell/sidebar/sidebar-nav-list.tsx'
import { Sidebar, SidebarContent, SidebarHeader, SidebarMenuButton } from '#client/ui/sidebar.tsx'
import { jurisdictionDisplayLabel } from '#domain/workspaces/options.ts'
import { companiesItem, UsTaxFooterLinks, UsTaxNavCatalogue } from './navigation.ts'

const label = 'Company workspace navigation'
/**
 * `SidebarNavGroups` takes a customization; this one hides nothing and sets no order. Declared
 * outside the component, it stays the same object at each render.
 */
const noCustomization = { hidden: [], order: [], groupOrder: [] }

/** The site's first page, or where companies are chosen in a build without one. */
export const sitePath = () => (hasOpenPage('/landing') ? '/landing' : companiesItem.url)

/**
 * Copies each group, so the shared catalogue isn't changed. Only '/landing' is checked against the
 * build; other items pass. A group that loses its items stays in the list with an empty `items`.
 */
const shownGroups = () =>
  UsTaxNavCatalogue.map((group) => ({
    ...group,
    items: group.items.filter(({ url }) => url !== '/landing' || hasOpenPage(url)),
  }))

export function UsTaxSidebar() {
  const { pathname, search } = useLocation()
  const { user } = useAuth()
  const { currentWorkspace } = useWorkspace()
  // Also serves as the tooltip and, with "home" added, as the link's accessible name.
  const title = currentWorkspace ? workspaceDisplayName(currentWorkspace) : RegionalSites.us.productLabel
  const place = currentWorkspace
    ? jurisdictionDisplayLabel(currentWorkspace.jurisdiction_profile.jurisdiction)
    : RegionalSites.us.countryLabel
  return (
    <Sidebar collapsible="icon" aria-label={label}>
      <SidebarHeader>
        <SidebarMenuButton asChild size="lg" tooltip={title}>
          <Link to={sitePath()} aria-label={`${title} home`}>
            <BrandMark variant="dark" />
            <span className="grid min-w-0 flex-1 text-left leading-tight">
              <span className="truncate font-bold">{title}</span>
              <span className="truncate text-muted-foreground text-xs">{place} · Company workspace</span>
            </span>
          </Link>
        </SidebarMenuButton>
      </SidebarHeader>
      <nav aria-label={label} className="flex min-h-0 flex-1 flex-col">
        <SidebarContent>
          <SidebarNavGroups
            groups={shownGroups()}
            currentPath={pathname}
            currentSearch={search}
            customization={noCustomization}
          />
          <SidebarNavList
            items={[...(user ? [companiesItem] : []), ...UsTaxFooterLinks]}
            currentPath={pathname}
            className="mt-auto"
          />
        </SidebarContent>
      </nav>
    </Sidebar>
  )
}
