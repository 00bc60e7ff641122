import { toast } from '#client/ui/toaster.tsx'

/** Says that it is copied only when it is; the text on the screen can be selected all the same. */
export async function copyText(text: string, done: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text)
    toast(done, { variant: 'success' })
  } catch {
    toast('复制失败，请手动选择文本复制', { variant: 'error' })
  }
}
