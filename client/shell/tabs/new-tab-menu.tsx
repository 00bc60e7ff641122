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
import { iconOfMenuItem } from '../page-icons.ts'
import { hasPage } from '../pages.ts'
import { useNavContext } from '../sidebar/use-nav-context.ts'
import { useNavCustomization } from '../sidebar/use-nav-customization.ts'
import { useTabStore } from './tab-store.ts'

function useNewTabGroups() {
  const { hidden, order } = useNavCustomization().customization
  const available = filterNewTabGroups(NewTabCatalogue, useNavContext()).map((group) => ({
    ...group,
    items: group.items.filter((item) => hasPage(item.path)),
  }))
  return applyNavCustomization(available, { hidden, order }).filter((group) => group.items.length > 0)
}

export function NewTabMenu() {
  const navigate = useNavigate()
  const groups = useNewTabGroups()

  const open = ({ label, path, tabType }: NewTabItem) => {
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
              const Icon = iconOfMenuItem(item.id)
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
