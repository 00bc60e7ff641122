import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import type { FileAct, PageAct } from './page-actions.tsx'

type More = Partial<Pick<PageAct, 'label' | 'isDisabled' | 'isBusy'>>

/* What leaves and enters as a file has one name and sign; a label is for one of several, or where the page has its own. */

export const exportAct = (run: () => void, more: More = {}): PageAct => ({
  label: '导出',
  icon: DownloadSimpleIcon,
  run,
  ...more,
})

/** Begins with the choice of a file, or with whatever is asked before that. */
export const importAct = (from: FileAct['file'] | (() => void), more: More = {}): PageAct | FileAct => ({
  label: '导入',
  icon: UploadSimpleIcon,
  ...(typeof from === 'function' ? { run: from } : { file: from }),
  ...more,
})
