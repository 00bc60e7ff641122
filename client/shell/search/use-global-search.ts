import { useQuery } from '@tanstack/react-query'
import { keepPrevious } from '#client/core/cache/client.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { resolveWorkspaceCapabilities } from '#domain/jurisdictions/index.ts'
import { useNavContext } from '../menus/use-nav-context.ts'
import type { SearchKind } from './kinds.ts'
import { matchPageShortcuts, type SearchResult } from './page-shortcuts.ts'
import { mergeSearchResults, searchWorkspace } from './search-workspace.ts'

interface Wanted {
  /** Asks nothing while the search isn't in sight. */
  isOpen?: boolean
  /** All kinds, unless said otherwise. */
  kind?: SearchKind | undefined
  /** The most of each kind. */
  limit?: number
}

interface GlobalSearch {
  results: SearchResult[]
  isSearching: boolean
  hasFailed: boolean
  retry: () => void
}

/** Asks once the words have stood for a moment. Until the answer comes, the last results stay. */
export function useGlobalSearch(typed: string, { isOpen = true, kind, limit }: Wanted = {}): GlobalSearch {
  const words = useDebouncedValue(typed.trim())
  const workspaceId = useWorkspaceId()
  const context = useNavContext()
  const { jurisdiction } = resolveWorkspaceCapabilities(context.jurisdiction)
  const isForHelpAlone = !usePermissions().hasPermission('search:query')

  const records = useQuery({
    queryKey: ['global-search', workspaceId, words, { kind, limit, isForHelpAlone }],
    queryFn: ({ signal }) =>
      searchWorkspace(words, { types: kind && [kind], limit, signal, jurisdiction, isForHelpAlone }),
    enabled: isOpen && kind !== 'page' && workspaceId !== '' && words !== '',
    placeholderData: keepPrevious,
    staleTime: 0,
    retry: false,
  })

  const pages = kind === undefined || kind === 'page' ? matchPageShortcuts(typed, context) : []
  const found = words && kind !== 'page' ? records.data : undefined
  return {
    results: mergeSearchResults(found?.results ?? [], pages),
    isSearching: records.isFetching || words !== typed.trim(),
    hasFailed: found?.hasFailed ?? false,
    retry: () => void records.refetch(),
  }
}
