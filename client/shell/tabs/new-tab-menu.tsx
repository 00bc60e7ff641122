/*
 * Draws the menu behind the plus sign of the tab strip. The catalogue is put together once at
 * module load; each render then narrows it by the user's context and by the user's own order and
 * hidden entries. A chosen entry either leaves the app or opens a tab and navigates to it.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { Fragment } from 'react'
import { useNavigate } from 'react-router'
import { Button } from '#client/ui/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#client/ui/dropdown-menu.tsx'
import { filterNewTabGroups, NewTabCatalogue, type NewTabItem } from '#domain/navigation.ts'
import { applyNavCustomization } from '#domain/preferences.ts'
import { canOpen, helpItem } from '../menus/menu.ts'
import { pageIcons } from '../menus/page-icons.ts'
import { useNavContext } from '../menus/use-nav-context.ts'
import { useNavCustomization } from '../menus/use-nav-customization.ts'
import { isExternalHref, openExternalUrl } from '../site-links.ts'
import { useTabStore } from './tab-store.ts'

/**
 * The help entry names its fields as the menus do; here title becomes label and url becomes path,
 * as NewTabItem wants them.
 */
const { title: label, url: path, ...entry } = helpItem
const help: NewTabItem = { ...entry, label, path, tabType: 'reports' }
/**
 * The group is found by its label, so if that text changes in the catalogue, help silently drops
 * out of this menu.
 */
const catalogue = NewTabCatalogue.map((group) =>
  group.label === '系统' ? { ...group, items: [...group.items, help] } : group,
)

function useNewTabGroups() {
  const { hidden, order } = useNavCustomization().customization
  const context = useNavContext()
  // Two checks in a row: filterNewTabGroups works on whole groups, then canOpen is asked about the
  // path of each item left.
  const available = filterNewTabGroups(catalogue, context).map((group) => ({
    ...group,
    items: group.items.filter((item) => canOpen(item.path, context)),
  }))
  // Empty groups go last, because either canOpen or the user's hidden entries may have taken a
  // group's final item. Earlier, a heading with nothing under it could remain.
  return applyNavCustomization(available, { hidden, order }).filter((group) => group.items.length > 0)
}

export function NewTabMenu() {
  const navigate = useNavigate()
  const groups = useNewTabGroups()

  const open = ({ label, path, tabType }: NewTabItem) => {
    // An external address gets no tab and leaves the router alone.
    if (isExternalHref(path)) return openExternalUrl(path)
    // The store is read at the moment of the click, without a subscription, so the menu does not
    // render again with each change of the tabs.
    useTabStore.getState().openTab({ title: label, type: tabType, path, closable: true })
    void navigate(path)
  }

  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button type="button" variant="ghost" size="sm" aria-label="打开新标签页" className="size-8 shrink-0 p-0">
          <PlusIcon aria-hidden />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="max-h-[70dvh] w-56">
        {groups.map((group, index) => (
          <Fragment key={group.label}>
            {index > 0 && <DropdownMenuSeparator />}
            <DropdownMenuLabel className="font-normal text-muted-foreground text-xs">{group.label}</DropdownMenuLabel>
            {group.items.map((item) => {
              const Icon = pageIcons[item.icon]
              return (
                <DropdownMenuItem key={item.id} onSelect={() => open(item)}>
                  <Icon aria-hidden />
                  {item.label}
                </DropdownMenuItem>
              )
            })}
          </Fragment>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
