/*
 * Drives the leave dialog against the real agent store: leaving goes through unasked while no
 * draft is kept, and has to be confirmed once one is.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, it } from 'vitest'
import LeaveWorkDialog, { confirmLeavingTabs } from '#client/shell/tabs/leave-work.tsx'
import { agentState, changeDraft, draftIn } from './state.ts'

it('asks before another company takes away what was written to the assistant', async () => {
  render(<LeaveWorkDialog />)
  expect(await confirmLeavingTabs()).toBe(true)
  changeDraft({ text: '支付房租' })
  // Left unawaited, as the answer comes only with the click below.
  const leaving = confirmLeavingTabs()
  expect((await screen.findByRole('alertdialog')).textContent).toContain('AI 助手')
  await userEvent.click(screen.getByRole('button', { name: '继续编辑' }))
  expect(await leaving).toBe(false)
  expect(draftIn(agentState()).text).toBe('支付房租')
  changeDraft({ text: '' })
})
