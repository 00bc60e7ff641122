import { type QueryKey, queryOptions, type UseQueryOptions, useQuery } from '@tanstack/react-query'
import { type Endpoint, needsNoWorkspace } from '#domain/endpoint.ts'
import { type forgetPrevious, keepPrevious } from '../cache/client.ts'
import { type CallAnswer, type CallInput, call } from '../request/call.ts'
import { useWorkspaceId } from '../workspace/workspace-provider.tsx'

type Asked<E extends Endpoint> = CallInput<E> & { params?: unknown; query?: unknown; body?: unknown }

/** How an answer of the service is asked for and kept: the same for hooks, preloading and refreshing. */
export const reading = <E extends Endpoint>(family: string, endpoint: E, workspaceId: string, input?: CallInput<E>) => {
  // Some questions are long enough to be asked by POST.
  const { params, query, body } = (input ?? {}) as Asked<E>
  return queryOptions<CallAnswer<E>, Error, CallAnswer<E>, QueryKey>({
    queryKey: [family, workspaceId, ...(params ? [params] : []), query ?? body ?? {}],
    queryFn: ({ signal }) => call(endpoint, { ...input, signal } as CallInput<E>),
    enabled: workspaceId !== '' || needsNoWorkspace(endpoint.access),
    placeholderData: keepPrevious,
  })
}

type Ways = Pick<
  UseQueryOptions,
  'enabled' | 'staleTime' | 'gcTime' | 'retry' | 'refetchInterval' | 'refetchOnWindowFocus'
> &
  Partial<typeof forgetPrevious>

/**
 * Reads what an endpoint offers to the present company. Writes name the same `family` among those that they
 * refresh.
 */
export function useRead<E extends Endpoint>(family: string, endpoint: E, input?: CallInput<E>, ways: Ways = {}) {
  const { enabled, ...options } = reading(family, endpoint, useWorkspaceId(), input)
  return useQuery({ ...options, ...(ways as object), enabled: enabled !== false && ways.enabled !== false })
}
