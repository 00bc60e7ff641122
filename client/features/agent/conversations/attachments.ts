import { showWarning } from '#client/core/errors/report.ts'
import { uploadFile } from '#client/core/files/upload.ts'
import { MostAttachments } from '#domain/agent/conversations/records.ts'
import { agentState, type ComposerDraft, changeDraft, draftIn, setAgentState, type Upload } from '../state/state.ts'
import { failureText } from '../state/use-act.ts'

/** Takes files along with the next question of this conversation, and uploads them meanwhile. */
export async function attachFiles(files: readonly File[]): Promise<void> {
  const { attachments, uploads } = draftIn(agentState())
  const room = MostAttachments - attachments.length - uploads.length
  if (files.length > room) {
    showWarning('附件数量已达上限', { description: `每次最多上传 ${MostAttachments} 个文件` })
  }
  const added = files
    .slice(0, Math.max(0, room))
    .map((file): Upload => ({ id: crypto.randomUUID(), file, error: null }))
  changeDraft({ uploads: [...uploads, ...added] })
  // One after the other, so that they stand in the order in which they were chosen.
  for (const upload of added) await begin(upload)
}

export function retryUpload(upload: Upload): void {
  changeUpload(upload.id, ({ uploads }) => ({
    uploads: uploads.map((other) => (other.id === upload.id ? { ...other, error: null } : other)),
  }))
  void begin(upload)
}

export const removeUpload = (id: string): void =>
  changeUpload(id, ({ uploads }) => ({ uploads: uploads.filter((other) => other.id !== id) }))

export function removeAttachment(url: string): void {
  const { attachments } = draftIn(agentState())
  changeDraft({ attachments: attachments.filter((other) => other.url !== url) })
}

async function begin({ id, file }: Upload): Promise<void> {
  try {
    const stored = await uploadFile(file)
    changeUpload(id, ({ uploads, attachments }) => ({
      uploads: uploads.filter((other) => other.id !== id),
      attachments: [...attachments, stored],
    }))
  } catch (failure) {
    const error = failureText(failure, '附件上传失败，请重试')
    changeUpload(id, ({ uploads }) => ({
      uploads: uploads.map((other) => (other.id === id ? { ...other, error } : other)),
    }))
  }
}

/** An upload goes on while another conversation is open, and ends in its own, which may have got its ids by then. */
function changeUpload(id: string, change: (draft: ComposerDraft) => Partial<ComposerDraft>): void {
  setAgentState(({ drafts }) => ({
    drafts: Object.fromEntries(
      Object.entries(drafts).map(([key, draft]) => [
        key,
        draft.uploads.some((upload) => upload.id === id) ? { ...draft, ...change(draft) } : draft,
      ]),
    ),
  }))
}
