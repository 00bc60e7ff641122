import { useId, useState } from 'react'
import { reportError } from '#client/core/errors/report.ts'
import { useFileUpload } from '#client/core/files/use-file-upload.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { Button } from '#client/ui/button.tsx'
import { FileButton } from '#client/ui/file-button.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { formatFileSize, type StoredFile } from '#domain/files.ts'
import { VERIFICATION_NOTE_MAX_LENGTH, verificationsApi } from '#domain/workspaces/verification.ts'

interface VerificationSubmitFormProps {
  workspaceId: string
  /** That of a rejected request, to build on. */
  initialNote: string
}

export function VerificationSubmitForm({ workspaceId, initialNote }: VerificationSubmitFormProps) {
  const id = useId()
  const [licence, setLicence] = useState<StoredFile | null>(null)
  const [note, setNote] = useState(initialNote)
  const headers = { 'x-workspace-id': workspaceId }

  const upload = useFileUpload({
    workspaceId,
    onSuccess: setLicence,
    onError: (error) => reportError(error, { action: '上传营业执照' }),
  })
  const submission = useWork(
    (file: StoredFile) =>
      call(verificationsApi.submit, {
        headers,
        body: {
          license_file_url: file.url,
          license_original_file_name: file.name,
          license_mime_type: file.mimeType,
          license_size_bytes: file.sizeBytes,
          license_sha256: file.sha256,
          note: note.trim() || undefined,
        },
      }),
    {
      action: '提交企业认证申请',
      done: '认证申请已提交，平台会尽快人工审核',
      onDone: () => setLicence(null),
      refreshes: ['workspace-verification'],
      tellFailure: (error) => {
        const isPending = error instanceof ApiError && error.code === 'WORKSPACE_VERIFICATION_ALREADY_PENDING'
        if (isPending) toast('已有一条待审核的申请，等待处理结果')
        return isPending
      },
    },
  )
  useUnsavedChanges(licence !== null || note !== initialNote)
  const isBusy = upload.isUploading || submission.isPending
  return (
    <form
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault()
        if (licence) submission.mutate(licence)
      }}
    >
      <div className="grid gap-1.5">
        <LicencePicker upload={upload} isLocked={isBusy} />
        {licence && (
          <p className="text-muted-foreground">
            已上传：{[licence.name, formatFileSize(licence.sizeBytes)].filter(Boolean).join(' · ')}
          </p>
        )}
      </div>
      <div className="grid gap-1.5">
        <Label htmlFor={`${id}note`}>备注</Label>
        <Textarea
          id={`${id}note`}
          rows={3}
          maxLength={VERIFICATION_NOTE_MAX_LENGTH}
          placeholder="选填：需要审核人员注意的事项"
          value={note}
          onChange={({ target }) => setNote(target.value)}
        />
        <p className="text-right text-muted-foreground text-xs tabular-nums">
          {note.length}/{VERIFICATION_NOTE_MAX_LENGTH}
        </p>
      </div>
      <Button type="submit" className="justify-self-start" disabled={isBusy || !licence}>
        {submission.isPending && <LoadingIndicator label="正在提交" />}
        {submission.isPending ? '提交中…' : '提交认证申请'}
      </Button>
    </form>
  )
}

const licenceLabel = '营业执照（照片或 PDF）'

interface LicencePickerProps {
  upload: ReturnType<typeof useFileUpload>
  isLocked: boolean
}

/** People pick a file in the way of the device that they hold. What fails is told by the upload. */
function LicencePicker({ upload, isLocked }: LicencePickerProps) {
  const { isUploading } = upload
  const pick = (work: Promise<unknown>) => void work.catch(() => {})
  const button = (label: string, onPick: () => Promise<unknown>) => (
    <Button type="button" variant="outline" disabled={isLocked} onClick={() => pick(onPick())}>
      {isUploading && <LoadingIndicator label="正在上传" />}
      {isUploading ? '上传中…' : label}
    </Button>
  )
  if (upload.isNative) {
    return (
      <div className="flex flex-wrap gap-2">
        {button('拍照上传', upload.pickFromCamera)}
        {button('从相册选择', upload.pickFromGallery)}
      </div>
    )
  }
  if (upload.isDesktop) return <div>{button('选择文件', upload.pickFileDesktop)}</div>
  return (
    <div className="flex flex-wrap items-center gap-3">
      <span className="font-medium">{licenceLabel}</span>
      <FileButton
        label={licenceLabel}
        accept="image/*,application/pdf"
        disabled={isLocked}
        onFile={(file) => pick(upload.pickFileWeb(file))}
      >
        {isUploading && <LoadingIndicator label="正在上传" />}
        {isUploading ? '上传中…' : '选择文件'}
      </FileButton>
    </div>
  )
}
