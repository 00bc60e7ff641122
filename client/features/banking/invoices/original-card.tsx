import { CameraIcon } from '@phosphor-icons/react/Camera'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { ImageIcon } from '@phosphor-icons/react/Image'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { ProtectedImage } from '#client/core/attachments/protected-image.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { FileButton } from '#client/ui/file-button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { InvoiceStatus } from '#domain/banking/invoices/invoice.ts'
import {
  fileNameFromUrl,
  invoiceOriginalExtensions,
  originalPreviewKind,
  useInvoiceOriginal,
} from './invoice-original.ts'

interface InvoiceOriginalCardProps {
  invoiceId: string
  url: string | null
  canManage: boolean
  status?: InvoiceStatus
}

export function InvoiceOriginalCard({ invoiceId, url, canManage, status = 'normal' }: InvoiceOriginalCardProps) {
  const isNormal = status === 'normal'
  return (
    <Card>
      <CardBar
        title={
          <span className="flex items-center gap-2">
            <FileTextIcon aria-hidden className="size-icon" />
            发票原件
          </span>
        }
      >
        <ToneBadge tone={url ? 'success' : 'destructive'}>{url ? '已上传' : '未上传'}</ToneBadge>
      </CardBar>
      <div className="grid justify-items-start gap-3 px-table-cell-x py-3 text-sm">
        <p className="text-muted-foreground text-xs">
          原件（XML / OFD / PDF / 图片）是发票数据的来源凭据，与发票台账记录分开保存；归档或对外提交时需要原件本身。
        </p>
        {url ? <Original url={url} /> : <p>{whatIsMissing(isNormal, canManage)}</p>}
        {canManage && isNormal && <UploadButtons invoiceId={invoiceId} hasOriginal={!!url} />}
      </div>
    </Card>
  )
}

const usualFact = '这张发票只有结构化数据，没有对应的原件文件，因此凭证或发票详情里无法预览。'

export function whatIsMissing(isNormal: boolean, canManage: boolean, fact = usualFact): string {
  if (!isNormal) return `${fact}该发票当前不是“正常”状态，需要先恢复为正常才能补传原件。`
  return fact + (canManage ? '请上传开具方提供的原始文件补齐凭据。' : '请联系工作区管理员上传原件。')
}

export function Original({ url }: { url: string }) {
  const isImage = originalPreviewKind(url) === 'image'
  const KindIcon = isImage ? ImageIcon : FileTextIcon
  return (
    <>
      {isImage && (
        <ProtectedImage src={url} alt="发票原件" className="max-h-96 max-w-full rounded-card border object-contain" />
      )}
      <div className="flex max-w-full flex-wrap items-center gap-x-3 gap-y-1">
        <span className="flex min-w-0 items-center gap-1.5">
          <KindIcon aria-hidden className="size-icon shrink-0 text-muted-foreground" />
          <span className="break-all">{fileNameFromUrl(url)}</span>
        </span>
        <AttachmentLink
          href={url}
          target="_blank"
          className="focus-ring rounded-button text-primary underline-offset-4 hover:underline"
        >
          查看 / 下载原件
        </AttachmentLink>
      </div>
    </>
  )
}

interface UploadButtonsProps {
  invoiceId: string
  hasOriginal: boolean
  album?: string
}

export function UploadButtons({ invoiceId, hasOriginal, album = '从相册选择' }: UploadButtonsProps) {
  const original = useInvoiceOriginal(invoiceId)
  /** Whoever waits has been told of the failure. */
  const run = (work: Promise<void>) => void work.catch(() => undefined)
  const face = (
    <>
      {original.isUploading ? <LoadingIndicator label="正在上传" /> : <UploadSimpleIcon aria-hidden />}
      {hasOriginal ? '替换原件' : '上传原件'}
    </>
  )
  const variant = hasOriginal ? 'outline' : 'default'
  return (
    <div className="flex flex-wrap gap-2">
      {original.isDesktop ? (
        <Button
          type="button"
          variant={variant}
          disabled={original.isBusy}
          onClick={() => run(original.uploadAndAttach(original.pickFileDesktop))}
        >
          {face}
        </Button>
      ) : (
        <FileButton
          label="选择发票原件文件"
          accept={invoiceOriginalExtensions.join(',')}
          variant={variant}
          disabled={original.isBusy}
          onFile={(file) => run(original.acceptPickedFile(file))}
        >
          {face}
        </FileButton>
      )}
      {original.isNative && (
        <>
          <Button
            type="button"
            variant="outline"
            disabled={original.isBusy}
            onClick={() => run(original.uploadAndAttach(original.pickFromCamera))}
          >
            <CameraIcon aria-hidden />
            拍照
          </Button>
          <Button
            type="button"
            variant="outline"
            disabled={original.isBusy}
            onClick={() => run(original.uploadAndAttach(original.pickFromGallery))}
          >
            <ImageIcon aria-hidden />
            {album}
          </Button>
        </>
      )}
    </div>
  )
}
