// @vitest-environment-options { "url": "http://us.example.com/auth" }
import { screen, waitFor } from '@testing-library/react'
import { Route, Routes } from 'react-router'
import { afterEach, expect, it, vi } from 'vitest'
import type { openScreen as OpenScreen } from '#client/core/testing/open-screen.tsx'
import { accessToken, json, pathsOf, serve } from '#client/core/testing/service.ts'

// Static imports run before any statement of the module, so the modules below are imported
// dynamically to be evaluated after this value is set.
vi.stubEnv('VITE_PRODUCT_DOMAIN', 'example.com')
const { openScreen } = await import('#client/core/testing/open-screen.tsx')
const { AuthProvider } = await import('#client/core/auth/auth-provider.tsx')
const { endSession } = await import('#client/core/auth/session.ts')
const { Toaster } = await import('#client/ui/toaster.tsx')
const { default: USTaxAuthPage } = await import('./us-tax-auth-page.tsx')
const { default: USTaxRegisterPage } = await import('./us-tax-register-page.tsx')

// Several cases end signed in, and the next one has to start at the form again.
afterEach(endSession)

/**
 * The catch-all route makes any target without a page of its own visible as "elsewhere", while the
 * default destination shows "intake".
 */
const open = (path: string): ReturnType<typeof OpenScreen> =>
  openScreen(
    <AuthProvider>
      <Toaster />
      <Routes>
        <Route path="/auth" element={<USTaxAuthPage />} />
        <Route path="/register" element={<USTaxRegisterPage />} />
        <Route path="*" element={<p>elsewhere</p>} />
        <Route path="/us-tax/intake" element={<p>intake</p>} />
      </Routes>
    </AuthProvider>,
    [],
    { path },
  )

const signedIn = { accessToken: accessToken('u'), refreshToken: 'r' }
/**
 * Needed by the cases in which a sign-in succeeds; those that end in a refusal leave it out.
 */
const profile = { 'GET /api/auth/profile': () => json({ id: 'u', email: 'li@example.com' }) }

/** What is wrong with the field that has the focus. */
const toldAtFocus = () => {
  // Follows aria-describedby from the focused field to its message, so one comparison proves that
  // the focus moved, that the message is there and that the two are linked. Without a message the
  // second entry is undefined.
  const { activeElement: field } = document
  const error = document.getElementById(field?.getAttribute('aria-describedby') ?? '')
  return [field?.id, error?.textContent]
}

/**
 * Waits for the first field alone, because the form appears after the loading state and the other
 * controls come with it.
 */
async function signIn({ user }: ReturnType<typeof open>) {
  await user.type(await screen.findByLabelText('Email'), 'li@example.com')
  await user.type(screen.getByLabelText('Password'), 'secret')
  await user.click(screen.getByRole('button', { name: 'Sign in' }))
}

it('shows the code that replaces a used recovery code, and refusals in English', async () => {
  // Taken one by one: the first verification is refused, the second succeeds with a new code, and
  // a further one would get a 500.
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
  await page.user.type(await screen.findByLabelText('Authenticator code or recovery code'), '123456')
  await page.user.click(screen.getByRole('button', { name: 'Verify and sign in' }))
  await waitFor(() => expect(toldAtFocus()).toEqual(['us-auth-mfa', 'The code is not correct or has expired.']))
  // The refused code is still in the field, so a second click sends it again without typing.
  await page.user.click(screen.getByRole('button', { name: 'Verify and sign in' }))
  // The message has to outlive the sign-in form, since the page moves on to the intake right
  // after.
  expect(await screen.findByText(/shown only once: NEW-CODE/)).toBeTruthy()
  expect(await screen.findByText('intake')).toBeTruthy()
})

// A path within the site is followed with its query. A foreign address, and the sign-in page
// itself, which would lead in a circle, both end at the intake.
it.each([
  ['/join?token=x', 'elsewhere'],
  ['https://evil.example', 'intake'],
  ['/auth', 'intake'],
])('leads people who wanted %s to the page %s', async (wanted, page) => {
  serve({ ...profile, 'POST /api/auth/login': () => json(signedIn) })
  // Encoding keeps the question mark and equals sign of the wanted path inside the one redirect
  // parameter.
  await signIn(open(`/auth?redirect=${encodeURIComponent(wanted)}`))
  expect(await screen.findByText(page)).toBeTruthy()
})

it('says what is missing for the sign-in at its field, and a refused one below all', async () => {
  const sent = serve({ 'POST /api/auth/login': () => json({ code: 'INVALID_CREDENTIALS', message: 'Invalid' }, 400) })
  const page = open('/auth')
  const submit = () => page.user.click(screen.getByRole('button', { name: 'Sign in' }))
  await screen.findByLabelText('Email')
  await submit()
  expect(toldAtFocus()).toEqual(['us-auth-email', 'Enter a valid email address.'])
  // Types into whatever has the focus, so this works only if the refusal has put the cursor into
  // the email field.
  await page.user.keyboard('li@example.com')
  await submit()
  expect(toldAtFocus()).toEqual(['us-auth-password', 'Enter your password.'])
  // Both refusals came from the page itself, before any request went out.
  expect(pathsOf(sent)).not.toContain('POST /api/auth/login')
  await page.user.keyboard('secret')
  await submit()
  expect((await screen.findByRole('alert')).textContent).toBe('The email or password is not correct.')
  // The earlier message at the field must be gone once a complete attempt is sent.
  expect(screen.queryByText('Enter your password.')).toBeNull()
})

it('leads through the registration from one wrong field to the next', async () => {
  const sent = serve({
    'POST /api/auth/send-register-code': () => json({}),
    'POST /api/auth/register': () => json({ code: 'INVALID_CODE', message: '验证码错误' }, 400),
  })
  const { user } = open('/register')
  const incomplete = 'Enter your name, a valid email, and matching passwords of at least 8 characters.'
  const send = await screen.findByRole('button', { name: 'Send verification code' })
  // Each row names the field that must be refused and then what is typed there. The password has
  // two rows: "password" has the required 8 characters but is easy to guess, and the second text
  // is appended to it, giving "password-green-kettle", which the confirmation repeats.
  for (const [field, text, typed] of [
    ['name', incomplete, 'Li Lei'],
    ['email', incomplete, 'li@example.com'],
    ['password', incomplete, 'password'],
    ['password', /easy to guess/, '-green-kettle'],
    ['confirm', incomplete, 'password-green-kettle'],
  ] as const) {
    await user.click(send)
    expect(toldAtFocus()).toEqual([`us-register-${field}`, expect.stringMatching(text)])
    await user.keyboard(typed)
  }
  // Five clicks on the button so far, and each was stopped by the checks in the page.
  expect(pathsOf(sent)).not.toContain('POST /api/auth/send-register-code')
  await user.click(send)
  const create = await screen.findByRole('button', { name: 'Create account' })
  await user.click(create)
  expect(toldAtFocus()).toEqual(['us-register-code', 'Enter the 6-digit code from the email.'])
  await user.keyboard('123456')
  await user.click(create)
  // The service answers with a Chinese message, so this also proves that the English text is
  // chosen by the error code.
  await waitFor(() => expect(toldAtFocus()).toEqual(['us-register-code', 'The code is not correct or has expired.']))
  // A refusal told at its field must not be repeated as a general problem below the form.
  expect(screen.queryByRole('alert')).toBeNull()
})
