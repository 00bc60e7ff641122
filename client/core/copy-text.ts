import { toast } from '#client/ui/toaster.tsx'

/** The way of browsers that keep their clipboard from pages without encryption. */
function copyByCommand(text: string): boolean {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true
  Object.assign(field.style, { position: 'fixed', top: '-1000px', opacity: '0' })
  const { activeElement } = document
  document.body.append(field)
  try {
    field.select()
    return document.execCommand('copy')
  } catch {
    return false
  } finally {
    field.remove()
    if (activeElement instanceof HTMLElement) activeElement.focus()
  }
}

async function copyQuietly(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return copyByCommand(text)
  }
}

/** Answers whether it is copied; given `done`, people are told either way. */
export async function copyText(text: string, done?: string): Promise<boolean> {
  const isCopied = await copyQuietly(text)
  if (done && isCopied) toast(done, { variant: 'success' })
  else if (done) toast('复制失败，请手动选择文本复制', { variant: 'error' })
  return isCopied
}
