/*
 * Sends pasted text or an image to be recognised and lets the user review the result before it
 * reaches the form. The dialog moves from SmartFillInput to SmartFillReview as soon as a result is
 * set, and back when the user restarts. One abort controller ties a request to the input it came
 * from: restarting, closing or unmounting aborts it, and an aborted request changes no state
 * afterwards.
 */
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { useEffect, useRef, useState } from 'react'
import { reportError } from '#client/core/errors/report.ts'
import { call } from '#client/core/request/call.ts'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '#client/ui/dialog.tsx'
import { toast } from '#client/ui/toaster.tsx'
import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import { type ExtractedRegistration, sanitizeExtractedRegistration } from '#domain/registration/index.ts'
import { previewsApi } from '#domain/workspaces/api.ts'
import { SmartFillInput, type SmartFillSource } from './smart-fill-input.tsx'
import { SmartFillReview } from './smart-fill-review.tsx'

interface SmartFillDialogProps {
  workspaceId: string
  jurisdiction?: JurisdictionCode
  /** What the form holds, for comparison. */
  existingValues?: Readonly<Record<string, unknown>>
  /** Shown, but never applied. */
  protectedFields?: readonly string[]
  /**
   * Called with the fields handed over by the review; saving them is left to the user, as the
   * message after applying says.
   */
  onApply: (fields: ExtractedRegistration) => void
  disabled?: boolean
}

/**
 * The blank input, used for the first opening and for every restart.
 */
const reading = { text: '', image: null, mode: 'text' } as const satisfies SmartFillSource

/** Reads a licence, certificate or card into the form's fields; the user picks what to take over. */
export function SmartFillDialog({
  workspaceId,
  jurisdiction = 'CN',
  existingValues = {},
  protectedFields = [],
  onApply,
  disabled,
}: SmartFillDialogProps) {
  const [isOpen, setOpen] = useState(false)
  const [source, setSource] = useState<SmartFillSource>(reading)
  const [result, setResult] = useState<ExtractedRegistration | null>(null)
  // A ref, because replacing the controller needs no new render and the unmount cleanup must see
  // the latest one.
  const request = useRef<AbortController | null>(null)
  const [isLoading, setLoading] = useState(false)

  /** Whatever is still under way belongs to input that is gone. */
  const start = (mode: SmartFillSource['mode'] = 'text') => {
    request.current?.abort()
    // The mode survives a restart, so someone who uploaded an image returns to the image input;
    // closing goes back to text.
    setSource({ ...reading, mode })
    setResult(null)
    // Needed here because the aborted request skips its own reset below.
    setLoading(false)
  }
  const toggle = (open: boolean) => {
    setOpen(open)
    if (!open) start()
  }
  useEffect(() => () => request.current?.abort(), [])

  const recognize = async () => {
    const body = new FormData()
    // Sends one part, never both: the file in image mode when there is one, otherwise the text.
    if (source.mode === 'image' && source.image) body.set('file', source.image)
    else body.set('text', source.text)
    const controller = new AbortController()
    request.current = controller
    setLoading(true)
    try {
      const headers = { 'x-workspace-id': workspaceId }
      const { fields } = await call(previewsApi.smartFill, { body, headers, signal: controller.signal })
      // Checked again after the wait, since an answer may arrive when its input has already been
      // cleared.
      if (!controller.signal.aborted) setResult(sanitizeExtractedRegistration(fields))
    } catch (error) {
      // An abort rejects the call as well, but it is intended and not reported as an error.
      if (!controller.signal.aborted) reportError(error)
    } finally {
      // Without this check, an old request ending late could switch off the loading state of a
      // newer one.
      if (!controller.signal.aborted) setLoading(false)
    }
  }
  const apply = (fields: ExtractedRegistration) => {
    // Hands the fields over before closing, because closing clears the result; if onApply throws,
    // the dialog stays open and no success is announced.
    onApply(fields)
    toast('已应用所选资料，请核对后保存', { variant: 'success' })
    toggle(false)
  }
  return (
    <Dialog open={isOpen} onOpenChange={toggle}>
      <DialogTrigger asChild>
        <Button type="button" variant="outline" disabled={disabled}>
          <SparkleIcon aria-hidden />
          智能识别填写
        </Button>
      </DialogTrigger>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>智能识别填写</DialogTitle>
          <DialogDescription>
            粘贴营业执照、税务证件、名片等文字，或直接上传图片，AI 将自动识别并填入对应字段。
          </DialogDescription>
        </DialogHeader>
        {result ? (
          <SmartFillReview
            result={result}
            jurisdiction={jurisdiction}
            existingValues={existingValues}
            protectedFields={protectedFields}
            onRestart={() => start(source.mode)}
            onApply={apply}
          />
        ) : (
          <SmartFillInput source={source} onChange={setSource} isLoading={isLoading} onRecognize={recognize} />
        )}
      </DialogContent>
    </Dialog>
  )
}
