import { QueryClientProvider } from '@tanstack/react-query'
import { cleanup, type RenderResult, render } from '@testing-library/react'
import userEvent, { type UserEvent } from '@testing-library/user-event'
import type { ReactNode } from 'react'
import { MemoryRouter } from 'react-router'
import { afterEach } from 'vitest'
import { queryClient } from '../cache/client.ts'
import { storeWorkspaceId } from '../company/current-id.ts'
import { workspaceStore } from '../workspace/store.ts'
import { WorkspaceContext, type WorkspaceContextValue } from '../workspace/workspace-provider.tsx'

afterEach(() => {
  cleanup()
  queryClient.clear()
})

interface Surroundings {
  path?: string
  /** What the company is like, as far as the screen asks. */
  company?: object
  role?: string
}

/**
 * Opens a screen as a member of a company sees it who holds these permissions. `serve` answers what it asks; find things
 * by role and name, and act through `user`.
 */
export function openScreen(
  screen: ReactNode,
  permissions: readonly string[] = [],
  { path = '/', company = {}, role = 'member' }: Surroundings = {},
): RenderResult & { user: UserEvent } {
  storeWorkspaceId('w1')
  const value = {
    ...workspaceStore.getState(),
    currentWorkspace: { id: 'w1', name: '杭州禾木', jurisdiction_profile: { functional_currency: 'CNY' }, ...company },
    currentMember: { user_id: 'u1', role, permissions },
  } as unknown as WorkspaceContextValue
  const view = render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={[path]}>
        <WorkspaceContext value={value}>{screen}</WorkspaceContext>
      </MemoryRouter>
    </QueryClientProvider>,
  )
  return { ...view, user: userEvent.setup() }
}
