import type { Icon } from '@phosphor-icons/react'
import { DotsThreeCircleIcon } from '@phosphor-icons/react/DotsThreeCircle'
import { HouseIcon } from '@phosphor-icons/react/House'
import { SquaresFourIcon } from '@phosphor-icons/react/SquaresFour'
import { navRailGroups } from '#domain/phone/navigation.ts'
import { firstPageOf } from '../menus/menu.ts'
import { pageIcons } from '../menus/page-icons.ts'
import { useNavContext } from '../menus/use-nav-context.ts'
import { MenuPage, openPagesOf } from './menu-pages.tsx'
import { MobileQuickEntry, useQuickEntry } from './quick-entry.tsx'

/** Pages that only phones and tablets have. */
const ownIcons: Readonly<Record<string, Icon>> = {
  '/dashboard': HouseIcon,
  '/bookkeeping': SquaresFourIcon,
  '/tax-hub': SquaresFourIcon,
  '/more': DotsThreeCircleIcon,
}

/** A tablet's menu, always in sight. A new voucher begins at its foot, where it lies on nothing. */
export default function MobileNavRail() {
  const context = useNavContext()
  const first = firstPageOf(context)
  const hasQuickEntry = useQuickEntry()
  const groups = navRailGroups(context).map((group) => ({
    ...group,
    items: group.items.map((item) => (item.url === '/dashboard' ? { ...item, url: first } : item)),
  }))
  return (
    <div className="flex h-[calc(100svh-var(--notice-height,0px))] w-52 shrink-0 flex-col border-r bg-sidebar pt-(--frame-inset-top) pb-(--safe-area-inset-bottom) pl-(--safe-area-inset-left)">
      <nav aria-label="主导航" className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-2 py-2">
        {openPagesOf(groups, context).map(({ label, items }) => (
          <section key={label} className="pb-2">
            <h2 className="px-2 pt-1.5 pb-0.5 text-muted-foreground text-xs">{label}</h2>
            <ul>
              {items.map(({ id, title, url, icon }) => (
                <li key={id}>
                  <MenuPage title={title} url={url} icon={ownIcons[id] ?? pageIcons[icon]} className="text-sm" />
                </li>
              ))}
            </ul>
          </section>
        ))}
      </nav>
      {hasQuickEntry && <MobileQuickEntry className="border-t p-2" isWide />}
    </div>
  )
}
