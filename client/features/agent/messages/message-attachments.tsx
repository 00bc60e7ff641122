/*
 * Lists the files of a message as links, each with an icon, its name and, where there is one, a
 * short description. The list draws one chip per attachment, and the chip derives icon and
 * description from the file's name and size.
 */
import { FileIcon } from '@phosphor-icons/react/File'
import { FileArchiveIcon } from '@phosphor-icons/react/FileArchive'
import { FileDocIcon } from '@phosphor-icons/react/FileDoc'
import { FileImageIcon } from '@phosphor-icons/react/FileImage'
import { FilePdfIcon } from '@phosphor-icons/react/FilePdf'
import { FileXlsIcon } from '@phosphor-icons/react/FileXls'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { cn } from '#client/ui/cn.ts'
import { attachmentKindOf, attachmentMetaText } from '#domain/agent/conversations/attachments.ts'
import type { StoredFile } from '#domain/files.ts'

/**
 * Needs an entry for each kind that attachmentKindOf can return, because React can't render an
 * undefined component.
 */
const icons = {
  pdf: FilePdfIcon,
  spreadsheet: FileXlsIcon,
  document: FileDocIcon,
  image: FileImageIcon,
  archive: FileArchiveIcon,
  other: FileIcon,
}

/**
 * Name and url are enough to draw a chip; the other fields of a stored file may be missing.
 */
type Attachment = Pick<StoredFile, 'name' | 'url'> & Partial<StoredFile>

function MessageAttachmentChip({ attachment: { url, name, fileId, sizeBytes } }: { attachment: Attachment }) {
  // The name alone decides the kind; a mimeType on the attachment isn't consulted.
  const Icon = icons[attachmentKindOf(name)]
  const meta = attachmentMetaText(name, sizeBytes)
  return (
    <AttachmentLink
      href={url}
      target="_blank"
      rel="noreferrer"
      title={name}
      data-agent-attachment-id={fileId || undefined}
      className="focus-ring flex min-h-8 max-w-full items-center gap-2 rounded-button border bg-card px-2.5 text-sm hover:bg-accent max-md:min-h-control-touch-floor"
    >
      <Icon aria-hidden className="size-icon shrink-0 text-muted-foreground" />
      <span className="truncate">{name}</span>
      {meta && <span className="shrink-0 text-muted-foreground text-xs">{meta}</span>}
    </AttachmentLink>
  )
}

interface MessageAttachmentListProps {
  attachments: readonly Attachment[]
  align?: 'end' | 'start'
}

/**
 * An empty list renders nothing, so no empty box takes up a gap in the surrounding grid. Keys use
 * the fileId, or else the url with its place, which keeps two attachments with the same url apart.
 */
export const MessageAttachmentList = ({ attachments, align = 'end' }: MessageAttachmentListProps) =>
  attachments.length > 0 && (
    <div
      data-agent-message-attachments={attachments.length}
      className={cn('flex max-w-full flex-wrap gap-1.5', align === 'end' && 'justify-end')}
    >
      {attachments.map((attachment, place) => (
        <MessageAttachmentChip key={attachment.fileId || `${attachment.url} ${place}`} attachment={attachment} />
      ))}
    </div>
  )
