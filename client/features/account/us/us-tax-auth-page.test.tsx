// @vitest-environment-options { "url": "http://us.example.com/auth" }
import { screen } from '@testing-library/react'
import { Route, Routes } from 'react-router'
import { afterEach, expect, it, vi } from 'vitest'
import type { openScreen as OpenScreen } from '#client/core/testing/open-screen.tsx'
import { accessToken, json, serve } from '#client/core/testing/service.ts'

vi.stubEnv('VITE_PRODUCT_DOMAIN', 'example.com')
const { openScreen } = await import('#client/core/testing/open-screen.tsx')
const { AuthProvider } = await import('#client/core/auth/auth-provider.tsx')
const { endSession } = await import('#client/core/auth/session.ts')
const { Toaster } = await import('#client/ui/toaster.tsx')
const { default: USTaxAuthPage } = await import('./us-tax-auth-page.tsx')

afterEach(endSession)

const open = (path: string): ReturnType<typeof OpenScreen> =>
  openScreen(
    <AuthProvider>
      <Toaster />
      <Routes>
        <Route path="/auth" element={<USTaxAuthPage />} />
        <Route path="*" element={<p>elsewhere</p>} />
        <Route path="/us-tax/intake" element={<p>intake</p>} />
      </Routes>
    </AuthProvider>,
    [],
    { path },
  )

const signedIn = { accessToken: accessToken('u'), refreshToken: 'r' }
const profile = { 'GET /api/auth/profile': () => json({ id: 'u', email: 'li@example.com' }) }

async function signIn({ user }: ReturnType<typeof open>) {
  await user.type(await screen.findByLabelText('Email'), 'li@example.com')
  await user.type(screen.getByLabelText('Password'), 'secret')
  await user.click(screen.getByRole('button', { name: 'Sign in' }))
}

it('shows the code that replaces a used recovery code, and refusals in English', async () => {
  const answers = [
    json({ code: 'INVALID_CODE', message: 'Invalid code' }, 400),
    json({ ...signedIn, replacement_backup_code: 'NEW-CODE' }),
  ]
  serve({
    ...profile,
    'POST /api/auth/login': () => json({ mfa_required: true, mfa_token: 'm' }),
    'POST /api/auth/mfa/verify': () => answers.shift() ?? json({}, 500),
  })
  const page = open('/auth')
  await signIn(page)
  await page.user.type(await screen.findByLabelText('Authenticator code or recovery code'), 'aaaa-bbbb')
  await page.user.click(screen.getByRole('button', { name: 'Verify and sign in' }))
  expect((await screen.findByRole('alert')).textContent).toBe('The code is not correct or has expired.')
  await page.user.click(screen.getByRole('button', { name: 'Verify and sign in' }))
  expect(await screen.findByText(/shown only once: NEW-CODE/)).toBeTruthy()
  expect(await screen.findByText('intake')).toBeTruthy()
})

it.each([
  ['/join?token=x', 'elsewhere'],
  ['https://evil.example', 'intake'],
  ['/auth', 'intake'],
])('leads people who wanted %s to the page %s', async (wanted, page) => {
  serve({ ...profile, 'POST /api/auth/login': () => json(signedIn) })
  await signIn(open(`/auth?redirect=${encodeURIComponent(wanted)}`))
  expect(await screen.findByText(page)).toBeTruthy()
})
