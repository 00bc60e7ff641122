import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { isPicture } from '#client/core/attachments/address.ts'
import { ProtectedImage } from '#client/core/attachments/protected-image.tsx'

/** The receipt as it was photographed, or a sheet for what came as a file. */
export const Receipt = ({ url }: { url: string | undefined }) =>
  url && (
    <span className="flex h-14 w-12 shrink-0 items-center justify-center overflow-hidden rounded-button bg-muted text-muted-foreground">
      {isPicture(url) ? (
        <ProtectedImage src={url} className="size-full object-cover" />
      ) : (
        <FileTextIcon aria-hidden className="size-6" />
      )}
    </span>
  )
