import { isPicture } from '#client/core/attachments/address.ts'
import { invoiceFamilies } from '#client/core/books.ts'
import { reportError } from '#client/core/errors/report.ts'
import { useFileUpload } from '#client/core/files/use-file-upload.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import type { StoredFile } from '#domain/files.ts'

export const invoiceOriginalExtensions = ['.xml', '.ofd', '.pdf', '.jpg', '.jpeg', '.png']
const largestOriginal = 10 * 1024 * 1024

const pathOf = (url: string): string => url.split('?')[0] ?? ''

export const originalPreviewKind = (url: string): 'image' | 'file' => (isPicture(url) ? 'image' : 'file')

export function fileNameFromUrl(url: string): string {
  const name = pathOf(url).split('/').filter(Boolean).at(-1)
  if (!name) return url
  try {
    return decodeURIComponent(name)
  } catch {
    return name
  }
}

/** Uploads the file that an invoice came as, and ties it to the invoice. */
export function useInvoiceOriginal(invoiceId: string) {
  const workspaceId = useWorkspaceId()
  const upload = useFileUpload({ onError: (error) => reportError(error, { action: '上传发票原件' }) })
  const attaching = useWrite(businessVatInvoicesApi.update, {
    action: '保存发票原件',
    done: '发票原件已保存',
    more: '该发票现在可以在核对与归档时打开原件。',
    refreshes: invoiceFamilies,
  })

  async function attachOriginal(url: string): Promise<void> {
    if (!workspaceId) return
    const body = { attachment_url: url }
    await attaching.mutateAsync({ params: { id: invoiceId }, body }).catch(() => undefined)
  }
  async function uploadAndAttach(pick: () => Promise<StoredFile | undefined>): Promise<void> {
    const stored = await pick()
    if (stored?.url) await attachOriginal(stored.url)
  }
  async function acceptPickedFile(file: File): Promise<void> {
    const refuse = (title: string, description: string) => void toast(title, { variant: 'error', description })
    if (!invoiceOriginalExtensions.some((ending) => file.name.toLowerCase().endsWith(ending)))
      return refuse('不支持的文件格式', '仅支持 XML、OFD、JPG、PNG、PDF 格式')
    if (file.size > largestOriginal) return refuse('文件过大', '文件大小不能超过 10MB')
    await uploadAndAttach(() => upload.pickFileWeb(file))
  }
  return {
    ...upload,
    isBusy: upload.isUploading || attaching.isPending,
    attachOriginal,
    uploadAndAttach,
    acceptPickedFile,
  }
}
