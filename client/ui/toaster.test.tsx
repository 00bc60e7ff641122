import { createRoot } from 'react-dom/client'
import { toast as shown } from 'sonner'
import { expect, test, vi } from 'vitest'
import { dismissToast, Toaster, toast } from './toaster.tsx'

test('what is said before there is anything to show it appears in its order, and can be taken back', async () => {
  // Files that ran before in this process have left theirs.
  shown.dismiss()
  window.matchMedia ??= () => ({ matches: false, addEventListener: vi.fn(), removeEventListener: vi.fn() }) as never
  toast('保存失败', { id: 'saving', variant: 'error' })
  toast('网络已断开')
  dismissToast('saving')
  const messages = createRoot(document.body.appendChild(document.createElement('div')))
  messages.render(<Toaster />)
  await vi.waitFor(() => expect(document.body.textContent).toContain('网络已断开'))
  toast('网络已恢复')
  await vi.waitFor(() => expect(document.body.textContent).toContain('网络已恢复'))
  await vi.waitFor(() => expect(document.body.textContent).not.toContain('保存失败'))
  messages.unmount()
})
