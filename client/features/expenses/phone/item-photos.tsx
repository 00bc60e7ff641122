/*
 * Draws the sideways strip of receipts for one expense: first the files that already have a url,
 * then those still waiting on the device, and last the card that adds another. Nothing here
 * changes the draft itself. Adding and removing stored files go out through callbacks, while
 * retrying or forgetting a waiting file goes to the scan object, which also supplies the upload
 * progress. The preview of a waiting file is read from the device by its id and shown through a
 * temporary object URL.
 */
import { CameraIcon } from '@phosphor-icons/react/Camera'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { XIcon } from '@phosphor-icons/react/X'
import { type ReactNode, useEffect, useState } from 'react'
import { isPicture } from '#client/core/attachments/address.ts'
import { ProtectedImage } from '#client/core/attachments/protected-image.tsx'
import { keptFile } from '#client/core/kept-files.ts'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Progress } from '#client/ui/progress.tsx'
import type { DraftClaimItem, WaitingFile } from '../draft-items.ts'
import type { InvoiceScan } from '../use-invoice-scan.ts'

interface ItemPhotosProps {
  line: DraftClaimItem
  scan: InvoiceScan
  onAdd: () => void
  onRemove: (url: string) => void
}

/** Receipts of one expense: those that the service has, and those on their way to it. */
export const ItemPhotos = ({ line, scan, onAdd, onRemove }: ItemPhotosProps) => (
  <div className="flex h-39 gap-2 overflow-x-auto">
    {line.files.map(({ url, name }, place) => (
      <Frame key={url} label={`移除附件 ${place + 1}`} onRemove={() => onRemove(url)}>
        {isPicture(url) ? (
          <ProtectedImage src={url} alt={`附件 ${place + 1}`} className="size-full object-cover" />
        ) : (
          <FileSheet name={name} />
        )}
      </Frame>
    ))}
    {line.waiting.map((file) => {
      // Undefined means that no upload of this file is under way. The value settles both controls:
      // undefined offers remove and retry, while a number, 0 included, takes the remove button
      // away and shows the bar.
      const sent = scan.sentOf(file)
      return (
        <Frame
          key={file.id}
          label="移除未上传的照片"
          onRemove={sent === undefined ? () => scan.forget(line.key, file) : undefined}
        >
          <Waiting file={file} sent={sent} onRetry={() => void scan.retry(line.key, file)} />
        </Frame>
      )
    })}
    <UploadCard isUploading={scan.isUploading} isReading={scan.isReading} onOpen={onAdd} />
  </div>
)

interface FrameProps {
  label: string
  /**
   * Undefined leaves the button out altogether, as for a file that is being sent.
   */
  onRemove: (() => void) | undefined
  children: ReactNode
}

/** The button stands beside the picture, so that it covers none of the figures. */
const Frame = ({ label, onRemove, children }: FrameProps) => (
  <span className="flex min-w-40 flex-1 overflow-hidden rounded-card border bg-muted/60">
    <span className="relative min-w-0 flex-1">{children}</span>
    {onRemove && (
      <Button type="button" variant="ghost" size="icon" aria-label={label} onClick={onRemove}>
        <XIcon aria-hidden />
      </Button>
    )}
  </span>
)

const FileSheet = ({ name }: { name: string }) => (
  <span className="grid size-full place-content-center justify-items-center gap-1 p-2 text-center text-muted-foreground text-xs">
    <FileTextIcon aria-hidden className="size-8" />
    <span className="line-clamp-2 break-all">{name}</span>
  </span>
)

/** The picture as this device has it. */
function useLocalPicture(id: string): string | undefined {
  const [address, setAddress] = useState<string>()
  useEffect(() => {
    let made: string | undefined
    // Reading the kept file takes time, so it may finish after the photo has left the strip or the
    // id has changed. The flag then prevents a URL that no cleanup would revoke.
    let isWanted = true
    void keptFile(id).then((file) => {
      // A missing file, or one that is no image, leaves the address undefined, and the caller
      // shows the file's name instead.
      if (!isWanted || !file?.type.startsWith('image/')) return
      made = URL.createObjectURL(file)
      setAddress(made)
    })
    return () => {
      isWanted = false
      // An object URL holds its file in memory until it is revoked, so each run of the effect
      // gives back the one it made.
      if (made) URL.revokeObjectURL(made)
    }
  }, [id])
  return address
}

interface WaitingProps {
  file: WaitingFile
  /** In percent, while it is on its way. */
  sent: number | undefined
  onRetry: () => void
}

/**
 * Has to stand inside a Frame, whose relative span anchors the absolutely placed overlay and
 * progress bar.
 */
function Waiting({ file: { id, name }, sent, onRetry }: WaitingProps) {
  const picture = useLocalPicture(id)
  return (
    <>
      {picture ? <img src={picture} alt="" className="size-full object-cover opacity-50" /> : <FileSheet name={name} />}
      {sent === undefined ? (
        <span className="absolute inset-0 grid place-content-center justify-items-center gap-1.5 bg-background/85 text-center text-xs">
          照片已保留，联网后自动上传
          <Button type="button" variant="outline" className="text-foreground" onClick={onRetry}>
            重试
          </Button>
        </span>
      ) : (
        <Progress
          value={sent}
          size="sm"
          aria-label="上传进度"
          className="absolute inset-x-2 bottom-2 w-auto bg-background"
        />
      )}
    </>
  )
}

interface UploadCardProps {
  isUploading: boolean
  isReading: boolean
  onOpen: () => void
}

/**
 * Either flag disables the button, so no receipt can be added from here until both are false.
 * Reading wins over uploading in the text when both are set. As the only card in the strip it
 * grows to fill the width.
 */
const UploadCard = ({ isUploading, isReading, onOpen }: UploadCardProps) => (
  <button
    type="button"
    disabled={isUploading || isReading}
    onClick={onOpen}
    className="focus-ring grid w-23 shrink-0 grow-0 place-content-center justify-items-center gap-1 rounded-card border border-input/60 border-dashed px-1.5 text-center text-xs only:grow"
  >
    {isUploading || isReading ? (
      <LoadingIndicator tone="primary" />
    ) : (
      <CameraIcon aria-hidden className="size-6 text-primary" />
    )}
    <span className="font-medium text-primary text-sm">
      {isReading ? 'AI 识别中...' : isUploading ? '拍照中...' : '上传发票'}
    </span>
    <span className="text-balance text-muted-foreground">拍照或从相册选择，AI 自动识别</span>
  </button>
)
