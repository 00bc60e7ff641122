/*
 * Uploads a group of contract files, starts one batch for reading them, and follows that batch
 * until it is no longer under way. The id of the batch links the two halves: upload keeps it, and
 * the read takes it from there, also after the page was left and opened again.
 */
import { useState } from 'react'
import { reportError, showSuccess, showWarning } from '#client/core/errors/report.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { readStored, writeStored } from '#client/core/storage.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import {
  type ContractIngestionBatch,
  contractIntakeApi,
  type IntakeFile,
  mostIntakeFiles,
} from '#domain/legal/contracts/intake-api.ts'
import { uploadContractFile } from './contracts.ts'

const family = 'contract-ingestion-batch'
const isUnderWay = ({ status }: ContractIngestionBatch) => status === 'pending' || status === 'processing'

/** Keeps the last batch of this person and company, so that leaving the page doesn't lose what was read. */
function useLastBatch() {
  const { currentWorkspace, currentMember } = useWorkspace()
  const key = `zelm_contract_batch_${currentMember?.user_id}_${currentWorkspace?.id}`
  const [id, setId] = useState(() => readStored(key))
  const keep = (next: string) => {
    setId(next)
    writeStored(key, next)
  }
  return [id, keep] as const
}

/** Contracts that are handed in together, and how far they are read. */
export function useIntakeBatch() {
  const [id, keep] = useLastBatch()
  const [isUploading, setUploading] = useState(false)
  const [failed, setFailed] = useState<readonly string[]>([])
  const [submitted, setSubmitted] = useState(0)
  // Without a kept id nothing is read. While the batch is pending or processing it is read again
  // every 1500 ms, and any other status ends that.
  const batch = useRead(
    family,
    contractIntakeApi.batch,
    { params: { id: id ?? '' } },
    { enabled: id !== null, refetchInterval: ({ state }) => (batchIn(state.data) ? 1500 : false) },
  )
  const retry = useWrite(contractIntakeApi.retry, { action: '重试批量合同录入', refreshes: [family] })

  // Too many files or none end it before the earlier results are cleared. Files go up one after
  // another, each with its own catch: if one of three fails, the batch begins with two, submitted
  // is 2 and failed names the third.
  async function upload(files: readonly File[]): Promise<void> {
    if (files.length > mostIntakeFiles) return showWarning(`一次最多上传 ${mostIntakeFiles} 份合同`)
    if (files.length === 0) return
    setUploading(true)
    setFailed([])
    setSubmitted(0)
    try {
      const uploaded: IntakeFile[] = []
      const lost: string[] = []
      for (const file of files) {
        try {
          const { url, mimeType } = await uploadContractFile(file)
          uploaded.push({ fileUrl: url, fileName: file.name, ...(mimeType && { mimeType }) })
        } catch {
          lost.push(`${file.name} 上传失败`)
        }
      }
      // Set before the check below, so that the failed names show even when no file has arrived
      // and no batch begins.
      setFailed(lost)
      if (uploaded.length === 0) throw new Error('no file has arrived')
      const { batch } = await call(contractIntakeApi.begin, { body: { files: uploaded } })
      keep(batch.id)
      setSubmitted(uploaded.length)
      showSuccess(`已提交 ${uploaded.length} 份合同，正在识别`)
    } catch (error) {
      reportError(error, { action: '批量上传并识别合同' })
    } finally {
      setUploading(false)
    }
  }
  return { batch: id ? batch.data?.batch : undefined, isUploading, failed, submitted, upload, retry }
}

/**
 * Takes unknown and answers false while there is no data yet, so polling waits for a first answer.
 */
const batchIn = (data: unknown): boolean => {
  const { batch } = (data ?? {}) as { batch?: ContractIngestionBatch }
  return batch !== undefined && isUnderWay(batch)
}
