/*
 * Changes which files belong to a contract: adds attachments and versions, replaces the original,
 * removes links and deletes stored files. New files are uploaded first, and the address that comes
 * back is then written to the contract. Deleting runs the other way round: the link goes first and
 * the stored file after it. Service refusals in most of these steps are rewritten to name the step
 * that failed, while errors without a status pass through as they are.
 */
import { refresh } from '#client/core/cache/client.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { failureFrom } from '#domain/failures.ts'
import { type FileBucket, storageApi } from '#domain/files.ts'
import { contractsApi } from '#domain/legal/contracts/api.ts'
import { contractFamilies, uploadContractFile } from './contracts.ts'
import { parseStorageFileUrl } from './storage-address.ts'

/** What the service refuses is told with what was to be done. */
async function acting<Answer>(failure: string, work: Promise<Answer>): Promise<Answer> {
  try {
    // The await is needed: returning the bare promise would let a rejection leave the function
    // without passing the catch below.
    return await work
  } catch (error) {
    const { status, message, code, solution } = failureFrom(error)
    // Without a status there was no refusal to explain, and a 401 concerns the session, not this
    // action. Both go on unchanged for whoever handles them further up.
    if (status === undefined || status === 401) throw error
    // A 409 with the message "x" reads as the failure, then （409）：x; with an empty message the
    // colon is left out too. A missing or unknown code is replaced by one that at least names a
    // contract action.
    throw new ApiError(`${failure}（${status}）${message && `：${message}`}`, {
      code: code && code !== 'UNKNOWN_ERROR' ? code : 'CONTRACT_ACTION_REJECTED',
      status,
      ...(solution && { solution }),
    })
  }
}

interface Upload {
  contractId: string
  file: File
}
const refreshes = contractFamilies
const recordOf = ({ contractId }: { contractId: string }) => contractId

/**
 * The upload has to finish first, as the contract is given the address it returns. An empty MIME
 * type is left out of the body.
 */
async function add({ contractId: id, file }: Upload, kind: 'attachment' | 'version') {
  const { url, name, mimeType } = await uploadContractFile(file)
  return call(contractsApi.attach, {
    params: { id },
    body: { file_url: url, file_name: name, ...(mimeType && { mime_type: mimeType }), kind },
  })
}

export const useUploadContractAttachment = () =>
  useWork((upload: Upload) => add(upload, 'attachment'), {
    action: '上传合同附件',
    done: '合同附件已上传',
    refreshes,
    recordOf,
  })

export const useAddContractVersion = () =>
  useWork((upload: Upload) => acting('合同版本新增失败', add(upload, 'version')), {
    action: '新增合同版本',
    done: '已新增一版合同文件',
    refreshes,
    recordOf,
  })

const setOriginal = (id: string, url: string | null) =>
  call(contractsApi.change, { params: { id }, body: { file_url: url } })

/**
 * Only the second step is wrapped, so a failed upload keeps its own error and is not reported as a
 * failed replacement.
 */
export const useReplaceContractOriginal = () =>
  useWork(
    async ({ contractId, file }: Upload) => {
      const { url } = await uploadContractFile(file)
      return acting('合同原件替换失败', setOriginal(contractId, url))
    },
    { action: '替换合同原件', done: '合同原件已替换，旧文件保留在历版记录', refreshes, recordOf },
  )

/** The original, or one of the attachments. */
export interface ContractFile {
  /**
   * With an attachment id this means that attachment; without one it means the contract's
   * original.
   */
  contractId: string
  url: string
  attachmentId?: string
}

/**
 * An attachment has a record of its own to detach, while the original is just a field on the
 * contract and is cleared with null.
 */
const unlink = ({ contractId, attachmentId }: ContractFile): Promise<unknown> =>
  attachmentId
    ? acting('合同附件解绑失败', call(contractsApi.detach, { params: { id: contractId, attachment: attachmentId } }))
    : acting('合同原件解绑失败', setOriginal(contractId, null))

export const useUnlinkContractFile = (which: '附件' | '原件') =>
  useWork(unlink, {
    action: `移除合同${which}关联`,
    // For an attachment no sentence is given here; the one below speaks of the original only.
    done: (_, { attachmentId }) => (attachmentId ? undefined : '已移除合同原件关联，文件本身仍保留在存储中'),
    refreshes,
    // The address is used as the record, since several files can share one contract id.
    recordOf: ({ url }) => url,
  })

/**
 * Removes the stored file behind an address. Its errors say that the link is already gone, so it
 * must only be called after unlinking has succeeded.
 */
async function purge(url: string): Promise<void> {
  const place = parseStorageFileUrl(url)
  // An address that can't be taken apart stops here, before any request is made.
  if (!place) throw new Error('the address names no stored file')
  await call(storageApi.remove, { query: { ...place, bucket: place.bucket as FileBucket } }).catch((error: unknown) => {
    const { status, message, solution } = failureFrom(error)
    if (status === undefined) throw error
    throw new ApiError(message ? `关联已移除，但文件未删除：${message}` : `关联已移除，但文件未删除（${status}）`, {
      code: 'STORAGE_PURGE_FAILED',
      status,
      ...(solution && { solution }),
    })
  })
}

export const useDeleteContractFile = () =>
  useWork(
    async (file: ContractFile) => {
      // If this fails, the file is left alone, so the contract does not end up pointing at a
      // deleted file.
      await unlink(file)
      // The link has gone by now, whatever becomes of the file.
      await purge(file.url).catch((error: unknown) => {
        // The action as a whole counts as failed, yet the contract did change. The lists are
        // refreshed here so that the removed link disappears, and the error still goes on.
        void refresh(refreshes)
        throw error
      })
    },
    { action: '删除合同文件', done: '文件已删除', refreshes, recordOf: ({ url }) => url },
  )
