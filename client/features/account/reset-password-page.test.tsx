/*
 * Drives the password reset form through four refusals in a row and checks that each focuses the
 * right field with the right text. The service is replaced by one that always rejects the code.
 */
import { screen, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { AuthProvider } from '#client/core/auth/auth-provider.tsx'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import ResetPasswordPage from './reset-password-page.tsx'

/**
 * Gives false unless the focused element is marked invalid, so waitFor keeps trying until focus,
 * mark and message agree.
 */
const errorAtFocus = () => {
  const { id, ariaInvalid } = document.activeElement ?? {}
  return ariaInvalid === 'true' && [id, document.getElementById(`${id}-error`)?.textContent]
}

it('says at the field what is wrong, which gets the focus', async () => {
  serve({ 'POST /api/auth/reset-password': () => json({ code: 'INVALID_CODE', message: '验证码错误' }, 400) })
  const { user } = openScreen(
    <AuthProvider>
      <ResetPasswordPage />
    </AuthProvider>,
    [],
    { path: '/reset-password?token=t&with-code' },
  )
  // Each row holds the label to type into, the text, the field expected to get the focus and its
  // message. The rows build on one another in the same form. The passwords have exactly eight
  // characters, and the last row passes the local checks and reaches the service.
  const steps = [
    ['邮箱验证码', '', 'code', '请输入邮件中的 6 位验证码'],
    ['邮箱验证码', '123456', 'password', '密码至少 8 位'],
    ['新密码', '互不相关的几个词', 'confirmation', '两次密码不一致'],
    ['确认密码', '互不相关的几个词', 'code', '验证码错误'],
  ] as const
  for (const [label, typed, field, text] of steps) {
    if (typed) await user.type(screen.getByLabelText(label), typed)
    await user.click(screen.getByRole('button', { name: '重置密码' }))
    await waitFor(() => expect(errorAtFocus()).toEqual([field, text]))
  }
})
