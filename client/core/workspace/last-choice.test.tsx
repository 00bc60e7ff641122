/*
 * Checks that a choice is remembered for each company and dropped when it is no longer offered, by
 * mounting the hook anew under different companies and offers.
 */
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, it } from 'vitest'
import { useLastChoice } from './last-choice.ts'
import { useWorkspace, WorkspaceContext } from './workspace-provider.tsx'

// Choices outlive a mounted hook in localStorage, so one test's would reach the next.
beforeEach(() => localStorage.clear())

const open = (company: string, offered = ['cash', 'bank']) =>
  renderHook(() => useLastChoice('journal', offered, ''), {
    // Keeps the context's default values and replaces only the company.
    wrapper: ({ children }) => (
      <WorkspaceContext value={{ ...useWorkspace(), currentWorkspace: { id: company } as never }}>
        {children}
      </WorkspaceContext>
    ),
  }).result

it('opens with what was chosen last for the company, as long as that is offered', () => {
  const page = open('a')
  expect(page.current[0]).toBe('')
  act(() => page.current[1]('bank'))
  expect(page.current[0]).toBe('bank')
  // A newly mounted hook has no state of its own, so this value can only come from storage.
  expect(open('a').current[0]).toBe('bank')
  expect(open('a', ['cash']).current[0]).toBe('')
  expect(open('b').current[0]).toBe('')
})
