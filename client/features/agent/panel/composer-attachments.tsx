/*
 * Collects files for the next question and shows them as chips. The browser's file input and the
 * desktop picker both end in attachFiles, and the chips read the result back from the shared
 * draft, where finished attachments are told apart by url and uploads by id. useFilePicker returns
 * the hidden input and the function that opens it separately, so a caller can bring its own
 * button, as AttachButton does.
 */
import { ArrowClockwiseIcon } from '@phosphor-icons/react/ArrowClockwise'
import { FileIcon } from '@phosphor-icons/react/File'
import { PaperclipIcon } from '@phosphor-icons/react/Paperclip'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { XIcon } from '@phosphor-icons/react/X'
import { type ReactNode, useRef } from 'react'
import { reportError } from '#client/core/errors/report.ts'
import { fileFromDesktop } from '#client/core/files/upload.ts'
import { detectPlatform } from '#client/core/platform/platform.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { attachFiles, removeAttachment, removeUpload, retryUpload } from '../conversations/attachments.ts'
import { draftIn, useAgentState } from '../state/state.ts'

/** What goes along with the next question, and how far it has come. */
export function ComposerAttachments() {
  const { attachments, uploads } = useAgentState(draftIn)
  // Returning null keeps an empty list out of the accessibility tree and an empty row out of the
  // surrounding form's grid.
  if (attachments.length + uploads.length === 0) return null
  return (
    <ul aria-label="附件" className="flex flex-wrap gap-1.5">
      {attachments.map(({ url, name }) => (
        <Chip key={url} name={name} icon={<FileIcon aria-hidden />} onRemove={() => removeAttachment(url)} />
      ))}
      {uploads.map((upload) => {
        // A failed upload stays in the list with its message and a retry button, while one without
        // an error shows the loading indicator. Both can be removed, so an upload can be given up
        // before it has ended.
        const { id, file, error } = upload
        const icon = error ? <WarningCircleIcon aria-hidden /> : <LoadingIndicator label={`正在上传 ${file.name}`} />
        return (
          <Chip key={id} name={file.name} icon={icon} error={error} onRemove={() => removeUpload(id)}>
            {error && (
              <ChipButton label={`重新上传 ${file.name}`} onClick={() => retryUpload(upload)}>
                <ArrowClockwiseIcon aria-hidden />
              </ChipButton>
            )}
          </Chip>
        )
      })}
    </ul>
  )
}

interface ChipProps {
  name: string
  icon: ReactNode
  /**
   * Shown below the name as an alert; any non-empty text also turns the chip red.
   */
  error?: string | null
  onRemove: () => void
  /**
   * Further buttons, placed between the name and the one that removes the chip.
   */
  children?: ReactNode
}

const Chip = ({ name, icon, error, onRemove, children }: ChipProps) => (
  <li
    className={cn(
      'flex max-w-full items-center gap-1 rounded-button border pl-2 text-xs [&_svg]:size-3.5 [&_svg]:shrink-0',
      error && 'border-destructive text-destructive',
    )}
  >
    {icon}
    <span className="min-w-0 py-1">
      <span className="block truncate" title={name}>
        {name}
      </span>
      {error && <span role="alert">{error}</span>}
    </span>
    {children}
    <ChipButton label={`移除附件 ${name}`} onClick={onRemove}>
      <XIcon aria-hidden />
    </ChipButton>
  </li>
)

/**
 * The children are bare icons, so the label has to serve as both accessible name and tooltip.
 */
const ChipButton = ({ label, ...props }: { label: string; onClick: () => void; children: ReactNode }) => (
  <Button type="button" variant="ghost" size="icon-sm" aria-label={label} title={label} {...props} />
)

/**
 * Used as the input's accept value, which guides what the picker offers and does not check what
 * was chosen.
 */
const readable = 'image/*,.pdf,.xlsx,.xls,.csv,.doc,.docx,.xml,.txt'

/** Opens the picker of the device that the person holds; `input` has to stand somewhere. */
export function useFilePicker() {
  const field = useRef<HTMLInputElement>(null)
  // Yields at most one file per call, and an empty result attaches nothing. Errors are caught here
  // because pick discards the promise; attachFiles is not awaited, so this catch covers the picker
  // alone.
  async function pickOnDesktop() {
    try {
      const file = await fileFromDesktop()
      if (file) void attachFiles([file])
    } catch (error) {
      reportError(error, { action: '选择附件' })
    }
  }
  const input = (
    <input
      ref={field}
      type="file"
      multiple
      hidden
      aria-label="上传附件"
      // Phones then offer camera, pictures and files; `capture` would open the camera alone.
      accept={readable}
      onChange={({ target }) => {
        // The files are copied into an array first, because the reset below empties the input's
        // selection. A missing list counts as no files.
        void attachFiles([...(target.files ?? [])])
        // The same file may be picked again.
        target.value = ''
      }}
    />
  )
  return {
    input,
    // On the desktop the input is bypassed. Elsewhere the click needs a mounted `input`; without
    // it the ref is null and nothing happens.
    pick: () => (detectPlatform().filePicker === 'desktop' ? void pickOnDesktop() : field.current?.click()),
  }
}

/**
 * The caller decides when it is locked. The input is rendered next to the button because pick
 * clicks on it.
 */
export function AttachButton({ isLocked }: { isLocked: boolean }) {
  const { input, pick } = useFilePicker()
  return (
    <>
      <Button
        type="button"
        variant="ghost"
        size="icon"
        aria-label="选择附件"
        title="选择附件"
        disabled={isLocked}
        onClick={pick}
      >
        <PaperclipIcon aria-hidden />
      </Button>
      {input}
    </>
  )
}

/** Over whatever takes the files that somebody drags. */
export const DropNote = () => (
  <p className="pointer-events-none absolute inset-2 z-20 grid place-items-center rounded-card border-2 border-primary border-dashed bg-background/90 text-sm">
    松开以添加附件
  </p>
)
