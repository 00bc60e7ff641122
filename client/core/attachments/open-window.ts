import { reportError } from '../errors/report.ts'

/** A window that is opened after the click has passed would be taken for a pop-up. */
export function openWindow(): Window | null {
  const opened = window.open('about:blank', '_blank')
  if (opened) opened.opener = null
  return opened
}

/** Shows a file whose address has to be asked for first: in the window that was opened for it, else in this one. */
export async function showFile(find: () => Promise<string>, target: Window | null, action = '打开附件'): Promise<void> {
  try {
    const url = await find()
    if (target) target.location.replace(url)
    else window.location.assign(url)
  } catch (error) {
    target?.close()
    reportError(error, { action })
  }
}
