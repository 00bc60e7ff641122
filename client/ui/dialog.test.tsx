import { Activity } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { Dialog, DialogContent, DialogTitle } from './dialog.tsx'

test('a dialog whose page was in the background still returns the focus to its opener', async () => {
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  const show = (mode: 'visible' | 'hidden', isOpen: boolean) =>
    root.render(
      <Activity mode={mode}>
        <button type="button">修改</button>
        <Dialog open={isOpen}>
          <DialogContent aria-describedby={undefined}>
            <DialogTitle>修改期间</DialogTitle>
          </DialogContent>
        </Dialog>
      </Activity>,
    )
  const focus = (text: string) =>
    vi.waitFor(() => expect(document.querySelector('button:focus')?.textContent).toBe(text))

  show('visible', false)
  await vi.waitFor(() => expect(document.querySelector('button')).not.toBeNull())
  document.querySelector('button')?.focus()
  show('visible', true)
  await focus('关闭')
  show('hidden', true)
  await new Promise((resolve) => setTimeout(resolve, 20))
  // Browsers let nothing in a hidden page keep the focus.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  show('visible', true)
  await focus('关闭')
  show('visible', false)
  await focus('修改')
})

test('a dialog that an answer opens returns the focus to the button that waited for it', async () => {
  const root = createRoot(document.body.appendChild(document.createElement('main')))
  const show = (isWaiting: boolean, isOpen: boolean) =>
    root.render(
      <>
        <button type="button" disabled={isWaiting}>
          生成
        </button>
        <Dialog open={isOpen}>
          <DialogContent aria-describedby={undefined}>
            <DialogTitle>申报表</DialogTitle>
          </DialogContent>
        </Dialog>
      </>,
    )
  const button = () => document.querySelector<HTMLButtonElement>('main button')
  show(false, false)
  await vi.waitFor(() => expect(button()).not.toBeNull())
  button()?.focus()
  button()?.click()
  show(true, false)
  await vi.waitFor(() => expect(button()?.disabled).toBe(true))
  // As browsers do.
  button()?.blur()
  show(false, true)
  await vi.waitFor(() => expect(document.querySelector('button:focus')?.textContent).toBe('关闭'))
  show(false, false)
  await vi.waitFor(() => expect(document.activeElement).toBe(button()))
})
