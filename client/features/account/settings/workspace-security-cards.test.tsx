import { QueryClientProvider } from '@tanstack/react-query'
import { createRoot } from 'react-dom/client'
import { BrowserRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { AuthProvider } from '#client/core/auth/auth-provider.tsx'
import { queryClient } from '#client/core/cache/client.ts'
import { saveTokens } from '#client/core/request/tokens.ts'
import { accessToken, json, serve } from '#client/core/testing/service.ts'
import { WorkspaceProvider } from '#client/core/workspace/workspace-provider.tsx'
import { CURRENT_TERMS_VERSION } from '#domain/account/terms.ts'
import { AllowListCard } from './workspace-security-cards.tsx'

test('a change to the allowed addresses touches nothing else about the company’s security', async () => {
  const stored = { id: 'a', settings: { security: { ip_whitelist: ['10.0.0.1'] } } }
  const sent = serve({
    'GET /api/auth/profile': () => json({ id: 'ann', terms_accepted_version: CURRENT_TERMS_VERSION }),
    'GET /api/auth/profile/preferences': () => json({ preferences: {} }),
    'GET /api/workspaces': () => json([stored]),
    'GET /api/workspace-members/me': () => json({ role: 'owner', permissions: ['workspace:editsettings'] }),
    'PATCH /api/workspaces/a': () => json(stored),
  })
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
  void saveTokens(accessToken('ann'), 'r1')
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  root.render(
    <QueryClientProvider client={queryClient}>
      <BrowserRouter>
        <AuthProvider>
          <WorkspaceProvider>
            <AllowListCard />
          </WorkspaceProvider>
        </AuthProvider>
      </BrowserRouter>
    </QueryClientProvider>,
  )
  const remove = await vi.waitFor(() => {
    const button = document.querySelector<HTMLButtonElement>('[aria-label="移除 10.0.0.1"]:enabled')
    expect(button).not.toBeNull()
    return button
  })
  remove?.click()
  const change = await vi.waitFor(() => {
    const found = sent.find(({ method }) => method === 'PATCH')
    expect(found).toBeDefined()
    return found
  })
  expect(change?.body).toEqual({ settings: { security: { ip_whitelist: [] } } })
  root.unmount()
})
