/*
 * Draws the menu that leads from one site to the others, with the directory's entries sorted into
 * two titled groups by their portfolio. Every row is a plain link, so the browser does the
 * navigating and onNavigate merely tells the parent of the click. One key handler on the menu
 * element moves the focus for all rows, whichever group they stand in.
 */
import type { KeyboardEvent } from 'react'
import { SiteDirectory } from '#client/shell/site-directory.ts'
import { cn } from '#client/ui/cn.ts'
import type { SiteLocale } from '#domain/sites.ts'
import { LandingNavTexts } from './texts.ts'

interface SiteSwitcherMenuProps {
  locale: SiteLocale
  /**
   * Runs on a row's click, before the browser follows the link; the menu doesn't hide itself, so
   * that is up to the parent.
   */
  onNavigate: () => void
  mobile?: boolean
}

/** As in every menu, arrows lead from row to row, and round at its ends. */
function moveAlong(event: KeyboardEvent<HTMLElement>): void {
  // Read from the DOM at each key press, so the rows of both groups form one sequence in the order
  // shown.
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=menuitem]')]
  const present = rows.indexOf(document.activeElement as HTMLElement)
  const aims: Record<string, number> = { ArrowDown: present + 1, ArrowUp: present - 1, Home: 0, End: -1 }
  const aim = aims[event.key]
  // Compared with undefined because 0 is a real aim, the one for Home. Other keys, such as Tab and
  // Enter, keep what the browser does with them.
  if (aim === undefined) return
  event.preventDefault()
  // With 5 rows, ArrowDown on the last gives 5 % 5 = 0, the first row; ArrowUp on the first gives
  // -1, which at() counts from the end. Without rows the remainder is NaN, at() finds nothing and
  // no focus moves.
  rows.at(aim % rows.length)?.focus()
}

export function SiteSwitcherMenu({ locale, onNavigate, mobile = false }: SiteSwitcherMenuProps) {
  const texts = LandingNavTexts[locale]
  const groups = [
    { portfolio: 'integrated-product', title: texts.productSites },
    { portfolio: 'other-domain', title: texts.otherSites },
  ]
  return (
    <div
      role="menu"
      aria-label={texts.sites}
      onKeyDown={moveAlong}
      className={cn(
        'grid gap-3 whitespace-normal rounded-popover border bg-popover p-2',
        !mobile && 'absolute top-full right-0 z-10 mt-2 w-[40rem] grid-cols-2 shadow-lg',
      )}
    >
      {groups.map(({ portfolio, title }) => {
        // A portfolio without sites gets no group at all, so no title stands over an empty list.
        const sites = SiteDirectory.filter((site) => site.portfolio === portfolio)
        return (
          sites.length > 0 && (
            // biome-ignore lint/a11y/useSemanticElements: within a menu only this role may hold its items
            <div key={portfolio} role="group" aria-label={title} className="grid content-start">
              <p aria-hidden className="px-2 py-1 font-semibold text-muted-foreground text-xs">
                {title}
              </p>
              {sites.map(({ key, href, hostname, label, description }) => (
                <a
                  key={key}
                  role="menuitem"
                  href={href}
                  onClick={onNavigate}
                  className="focus-ring grid rounded-menu-item px-2 py-1.5 hover:bg-accent"
                >
                  <span className="font-medium text-sm">{label[locale]}</span>
                  <span className="text-muted-foreground text-xs">
                    {hostname} · {description[locale]}
                  </span>
                </a>
              ))}
            </div>
          )
        )
      })}
    </div>
  )
}
