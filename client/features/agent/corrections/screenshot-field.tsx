/*
 * Takes a picture either as a typed address or as an uploaded file, and previews the address that
 * is set. The address belongs to the parent: typing and a finished upload both end in onChange,
 * and the input and the preview follow from the prop that comes back. What is kept here is just
 * the message of the last failed upload.
 */
import { useState } from 'react'
import { ProtectedImage } from '#client/core/attachments/protected-image.tsx'
import { useFileUpload } from '#client/core/files/use-file-upload.ts'
import { Button } from '#client/ui/button.tsx'
import { Field, FieldError } from '#client/ui/field.tsx'
import { FileButton } from '#client/ui/file-button.tsx'
import { Input } from '#client/ui/input.tsx'
import { ownWords } from '#domain/failures.ts'

interface ScreenshotFieldProps {
  /** "提交前截图" */
  name: string
  address: string
  /**
   * Typed text arrives as it stands, spaces included, so trimming is left to the caller.
   */
  onChange: (address: string) => void
}

/** An uploaded picture, by its address: people pick it here, or paste what they were given in the conversation. */
export function ScreenshotField({ name, address, onChange }: ScreenshotFieldProps) {
  const [failure, setFailure] = useState('')
  const { isUploading, isDesktop, pickFileWeb, pickFileDesktop } = useFileUpload({
    onSuccess: ({ url }) => onChange(url),
    onError: (error) => setFailure(ownWords(error, '截图上传失败')),
  })
  // The web and the desktop picker both run through here, so that an old failure message is gone
  // before the next try starts. The hook's onError sets the new message; the empty catch keeps the
  // same rejection from also surfacing as an unhandled one.
  const upload = (work: () => Promise<unknown>) => {
    setFailure('')
    void work().catch(() => undefined)
  }
  return (
    <div className="grid min-w-0 content-start gap-2">
      <Field label={`${name}地址`} isRequired>
        <Input
          autoComplete="off"
          placeholder={`${name}地址`}
          value={address}
          onChange={({ target }) => onChange(target.value)}
        />
      </Field>
      <div className="flex flex-wrap items-center gap-2">
        <FileButton label={`选择${name}`} accept="image/*" size="sm" onFile={(file) => upload(() => pickFileWeb(file))}>
          {isUploading ? '上传中…' : `选择${name}`}
        </FileButton>
        {isDesktop && (
          <Button
            type="button"
            variant="outline"
            size="sm"
            disabled={isUploading}
            onClick={() => upload(pickFileDesktop)}
          >
            上传{name}
          </Button>
        )}
      </div>
      {failure && <FieldError role="alert">{failure}</FieldError>}
      {address && (
        <ProtectedImage
          src={address}
          alt={name}
          referrerPolicy="no-referrer"
          className="aspect-video w-full rounded-button border object-cover object-top"
        />
      )}
    </div>
  )
}
