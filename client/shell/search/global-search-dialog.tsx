import { useState } from 'react'
import { useNavigate } from 'react-router'
import {
  CommandDialog,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
} from '#client/ui/command.tsx'
import { iconOfMenuItem } from '../page-icons.ts'
import { useNavContext } from '../sidebar/use-nav-context.ts'
import { matchPageShortcuts, type SearchResult } from './page-shortcuts.ts'

interface GlobalSearchDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

export default function GlobalSearchDialog({ open, onOpenChange }: GlobalSearchDialogProps) {
  const [query, setQuery] = useState('')
  const navigate = useNavigate()
  const pages = matchPageShortcuts(query, useNavContext())

  const choose = ({ path }: SearchResult) => {
    onOpenChange(false)
    setQuery('')
    void navigate(path)
  }

  return (
    <CommandDialog open={open} onOpenChange={onOpenChange} shouldFilter={false} label="全局搜索">
      <CommandInput placeholder="搜索凭证、科目、报表..." value={query} onValueChange={setQuery} />
      <CommandList>
        <CommandEmpty>未找到相关结果</CommandEmpty>
        {pages.length > 0 && (
          <CommandGroup heading="页面">
            {pages.map((page) => {
              const Icon = iconOfMenuItem(page.id)
              return (
                <CommandItem key={page.id} value={page.id} onSelect={() => choose(page)}>
                  <Icon aria-hidden />
                  {page.title}
                </CommandItem>
              )
            })}
          </CommandGroup>
        )}
      </CommandList>
    </CommandDialog>
  )
}
