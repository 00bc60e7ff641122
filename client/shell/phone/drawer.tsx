import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { XIcon } from '@phosphor-icons/react/X'
import { Button } from '#client/ui/button.tsx'
import { Sheet, SheetContent, SheetTitle } from '#client/ui/sheet.tsx'
import { useSidebar } from '#client/ui/sidebar.tsx'
import { filterNavGroups } from '#domain/navigation.ts'
import { PhoneDrawerCatalogue } from '#domain/phone/navigation.ts'
import { pageIcons } from '../menus/page-icons.ts'
import { useNavContext } from '../menus/use-nav-context.ts'
import { MenuPage, openPagesOf } from './menu-pages.tsx'

/** What the menu button of a phone's header opens. */
export default function MobileDrawer() {
  const { openMobile, setOpenMobile } = useSidebar()
  return (
    <Sheet open={openMobile} onOpenChange={setOpenMobile}>
      <SheetContent
        side="left"
        aria-describedby={undefined}
        className="w-(--sidebar-width-mobile) max-w-[85vw] gap-0 bg-sidebar p-0 pl-(--safe-area-inset-left) text-sidebar-foreground [&>.panel-close]:hidden"
      >
        <AllPages />
      </SheetContent>
    </Sheet>
  )
}

function AllPages() {
  const context = useNavContext()
  const { setOpenMobile } = useSidebar()
  const close = () => setOpenMobile(false)
  const search = () => {
    close()
    window.dispatchEvent(new Event('global-search:open'))
  }
  return (
    <div className="flex min-h-0 flex-1 flex-col pt-(--safe-area-inset-top)">
      <header className="flex h-14 shrink-0 items-center justify-between border-b pr-1 pl-4">
        <SheetTitle className="font-semibold text-base">全部功能</SheetTitle>
        <Button type="button" variant="ghost" size="icon" aria-label="关闭全部功能" onClick={close}>
          <XIcon aria-hidden className="size-5" />
        </Button>
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-2 pt-3 pb-[calc(0.75rem+var(--safe-area-inset-bottom))]">
        <button
          type="button"
          onClick={search}
          className="focus-ring mx-1 mb-1 flex h-11 w-[calc(100%-0.5rem)] items-center gap-2.5 rounded-control-web border border-input/60 bg-background px-3 text-muted-foreground text-sm"
        >
          <MagnifyingGlassIcon aria-hidden className="size-4" />
          搜索功能、凭证、科目...
        </button>
        {openPagesOf(filterNavGroups(PhoneDrawerCatalogue, context), context).map(({ label, items }) => (
          <section key={label} className="pt-2">
            <h2 className="px-2 py-1 text-muted-foreground text-xs">{label}</h2>
            <ul>
              {items.map(({ id, title, url, icon }) => (
                <li key={id}>
                  <MenuPage title={title} url={url} icon={pageIcons[icon]} onClick={close} className="text-base">
                    <CaretRightIcon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
                  </MenuPage>
                </li>
              ))}
            </ul>
          </section>
        ))}
      </div>
    </div>
  )
}
