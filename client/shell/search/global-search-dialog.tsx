import type { HelpDocument } from 'virtual:help-documents'
import { BookOpenTextIcon } from '@phosphor-icons/react/BookOpenText'
import { useEffect, useState } from 'react'
import { useNavigate } from 'react-router'
import {
  CommandDialog,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
} from '#client/ui/command.tsx'
import { resolveWorkspaceCapabilities } from '#domain/jurisdictions/index.ts'
import { iconOfMenuItem } from '../page-icons.ts'
import { useNavContext } from '../sidebar/use-nav-context.ts'
import { isExternalHref, openExternalUrl } from '../site-links.ts'
import { matchPageShortcuts, type SearchResult } from './page-shortcuts.ts'
import { rankHelpDocuments } from './rank-help-documents.ts'

/** The texts of the help centre, fetched when the search is first opened; without them it still finds pages. */
function useHelpDocuments(): readonly HelpDocument[] {
  const [documents, setDocuments] = useState<readonly HelpDocument[]>([])
  useEffect(() => {
    import('virtual:help-documents').then(
      (index) => setDocuments(index.default.documents),
      (error: unknown) => console.warn('[Search] Help documents unavailable:', error),
    )
  }, [])
  return documents
}

interface GlobalSearchDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

export default function GlobalSearchDialog({ open, onOpenChange }: GlobalSearchDialogProps) {
  const [query, setQuery] = useState('')
  const navigate = useNavigate()
  const context = useNavContext()
  const { jurisdiction } = resolveWorkspaceCapabilities(context.jurisdiction)
  const help = rankHelpDocuments(useHelpDocuments(), query, jurisdiction)
  const pages = matchPageShortcuts(query, context)

  const choose = ({ path }: SearchResult) => {
    onOpenChange(false)
    setQuery('')
    if (isExternalHref(path)) openExternalUrl(path)
    else void navigate(path)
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
        {help.length > 0 && (
          <CommandGroup heading="帮助内容">
            {help.map((document) => (
              <CommandItem key={document.id} value={document.id} onSelect={() => choose(document)}>
                <BookOpenTextIcon aria-hidden />
                <span className="shrink-0">{document.title}</span>
                <span className="truncate text-muted-foreground text-xs">{document.subtitle}</span>
              </CommandItem>
            ))}
          </CommandGroup>
        )}
      </CommandList>
    </CommandDialog>
  )
}
