/*
 * Shows the files of a contract in three parts and lets those who may change the contract add or
 * take away files. The original and the versions come with the contract that is passed in, while
 * the attachments are read on their own. Taking a file away needs two steps: a row hands an Asked
 * up through onAsk, and the section keeps it in state and shows FileQuestion, which does the work
 * once confirmed. Uploads start straight from their buttons, without a question.
 */
import { useState } from 'react'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { FileButton } from '#client/ui/file-button.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { contractsApi } from '#domain/legal/contracts/api.ts'
import { ContractFileTypes, ContractVersionTypeLabels } from '#domain/legal/contracts/catalogues.ts'
import type { ContractDetail, ContractVersion } from '#domain/legal/contracts/records.ts'
import {
  type ContractFile,
  useAddContractVersion,
  useDeleteContractFile,
  useReplaceContractOriginal,
  useUnlinkContractFile,
  useUploadContractAttachment,
} from './contract-files.ts'
import { useContractAttachments } from './contracts.ts'
import { parseStorageFileUrl } from './storage-address.ts'

const link = 'focus-ring min-w-0 truncate rounded-button text-primary underline-offset-4 hover:underline'
/**
 * Undefined where the address can't be read as one of the storage, so both callers have a further
 * text to fall back on.
 */
const fileNameOf = (url: string) => parseStorageFileUrl(url)?.filename

/**
 * A file together with the question about it. An attachmentId marks an attachment; without one the
 * question is about the original.
 */
interface Asked extends ContractFile {
  label: string
  /**
   * True deletes the stored file as well, false only takes away its link with the contract.
   */
  isForGood: boolean
}

/** The original, its history, and what belongs to it. */
export function ContractFileSection({ contract }: { contract: ContractDetail }) {
  // Null while nothing is asked. Original and Attachments share this one place, so there is at
  // most one question at a time.
  const [asked, setAsked] = useState<Asked | null>(null)
  return (
    <div className="grid gap-5 text-sm">
      <Original contract={contract} onAsk={setAsked} />
      <Attachments contractId={contract.id} onAsk={setAsked} />
      <section aria-label="历版记录" className="grid gap-2">
        <h3 className="font-medium">历版记录</h3>
        {contract.versions.length === 0 && <p className="text-muted-foreground">暂无历版记录</p>}
        <ul className="grid gap-1.5">
          {contract.versions.map((one) => (
            <Version key={one.id} {...one} />
          ))}
        </ul>
      </section>
      {asked && <FileQuestion {...asked} onClose={() => setAsked(null)} />}
    </div>
  )
}

interface Asking {
  onAsk: (asked: Asked) => void
}

/**
 * One permission covers uploading, unlinking and also deleting a file; the permission to remove
 * contracts isn't asked for here.
 */
const useMayChange = () => usePermissions().may(contractsApi.change)

/**
 * Whatever identifies the file passes through untouched in the rest, attachmentId included where
 * there is one. The two buttons differ only in the isForGood that they add.
 */
function FileActs({ onAsk, ...file }: Omit<Asked, 'isForGood'> & Asking) {
  if (!useMayChange()) return null
  return (
    <span className="ml-auto flex shrink-0">
      <RowAction onClick={() => onAsk({ ...file, isForGood: false })}>移除关联</RowAction>
      <RowAction
        className="text-destructive hover:text-destructive"
        onClick={() => onAsk({ ...file, isForGood: true })}
      >
        删除文件
      </RowAction>
    </span>
  )
}

function Original({ contract, onAsk }: { contract: ContractDetail } & Asking) {
  const { id: contractId, file_url: url, file_name: name } = contract
  // Two separate pieces of work, so that a running upload disables only its own button and the
  // other can still be used.
  const replacement = useReplaceContractOriginal()
  const version = useAddContractVersion()
  // Names the file in the link's title and in the question: first the stored name, then the one
  // found in the address, then 合同原件. Without an address neither is shown, and the label isn't
  // used.
  const label = url ? (name ?? fileNameOf(url) ?? '合同原件') : ''
  return (
    <section aria-label="合同原件" className="grid gap-2">
      <h3 className="font-medium">合同原件</h3>
      {url ? (
        <div className="flex items-center gap-3">
          <AttachmentLink href={url} target="_blank" className={link} title={label}>
            查看文件
          </AttachmentLink>
          <FileActs contractId={contractId} url={url} label={label} onAsk={onAsk} />
        </div>
      ) : (
        <p className="text-muted-foreground">未上传</p>
      )}
      {useMayChange() && (
        <div className="flex flex-wrap gap-2">
          <FileButton
            size="sm"
            label="新的合同原件"
            accept={ContractFileTypes}
            disabled={replacement.isPending}
            onFile={(file) => replacement.mutate({ contractId, file })}
          >
            {replacement.isPending ? '上传中...' : '替换原件'}
          </FileButton>
          <FileButton
            size="sm"
            label="新版本文件"
            accept={ContractFileTypes}
            disabled={version.isPending}
            onFile={(file) => version.mutate({ contractId, file })}
          >
            {version.isPending ? '登记中...' : '上传新版本'}
          </FileButton>
        </div>
      )}
    </section>
  )
}

/**
 * The id of each attachment goes along to FileActs, and this is what makes the later question and
 * its work treat the file as an attachment. The upload button stands outside ListState, so it
 * doesn't depend on the list having been read.
 */
function Attachments({ contractId, onAsk }: { contractId: string } & Asking) {
  const attachments = useContractAttachments(contractId)
  const upload = useUploadContractAttachment()
  return (
    <section aria-label="合同附件" className="grid gap-2">
      <h3 className="font-medium">合同附件</h3>
      <ListState list={attachments} what="合同附件">
        {({ attachments: files }) =>
          files.length === 0 ? (
            <p className="text-muted-foreground">暂无附件</p>
          ) : (
            <ul className="grid gap-1">
              {files.map(({ id, file_url: url, file_name: name }) => (
                <li key={id} className="flex items-center gap-3">
                  <AttachmentLink href={url} target="_blank" className={link}>
                    {name}
                  </AttachmentLink>
                  <FileActs contractId={contractId} url={url} attachmentId={id} label={name} onAsk={onAsk} />
                </li>
              ))}
            </ul>
          )
        }
      </ListState>
      {useMayChange() && (
        <FileButton
          size="sm"
          className="justify-self-start"
          label="合同附件文件"
          accept={ContractFileTypes}
          disabled={upload.isPending}
          onFile={(file) => upload.mutate({ contractId, file })}
        >
          {upload.isPending ? '上传中...' : '上传附件'}
        </FileButton>
      )}
    </section>
  )
}

/**
 * A version can be opened but not taken away here. Without an address the name tells two cases
 * apart: a version that still has the name a.pdf reads a.pdf（文件已删除）, and one without a name counts
 * as a record that never had a file. A type without a label is shown as it is.
 */
const Version = ({
  version_no: number,
  version_type: type,
  file_url: url,
  file_name: name,
  created_at,
}: ContractVersion) => (
  <li className="flex items-center gap-3">
    <span className="w-7 shrink-0 tabular-nums">v{number}</span>
    <span className="w-16 shrink-0 text-muted-foreground text-xs">{ContractVersionTypeLabels[type] ?? type}</span>
    {url ? (
      <AttachmentLink href={url} target="_blank" className={link}>
        {name ?? fileNameOf(url) ?? '查看文件'}
      </AttachmentLink>
    ) : (
      <span className="min-w-0 truncate text-muted-foreground">
        {name ? `${name}（文件已删除）` : '无附件版本（结构化记录）'}
      </span>
    )}
    <Moment at={created_at} form="day" className="ml-auto shrink-0 text-muted-foreground text-xs" />
  </li>
)

/**
 * Label, isForGood and onClose are split off, so that only what identifies the file goes to the
 * request. Both dialogs return the promise of the work to ConfirmDialog.
 */
function FileQuestion({ label, isForGood, onClose, ...file }: Asked & { onClose: () => void }) {
  // Both hooks run on each render, as React doesn't allow a hook to depend on a condition;
  // isForGood picks below which of them is used.
  const unlinking = useUnlinkContractFile(file.attachmentId ? '附件' : '原件')
  const deletion = useDeleteContractFile()
  const which = file.attachmentId ? '附件' : ''
  return isForGood ? (
    <ConfirmDialog
      title="确认删除合同文件"
      action="删除文件"
      onConfirm={() => deletion.mutateAsync(file)}
      onClose={onClose}
    >
      先解除{which}「{label}」的关联，再删除存储中的文件对象。文件不可恢复，历版记录保留。
    </ConfirmDialog>
  ) : (
    <ConfirmDialog
      title="确认移除文件关联"
      action="移除关联"
      onConfirm={() => unlinking.mutateAsync(file)}
      onClose={onClose}
    >
      只解除合同与{which}「{label}」的关联，文件仍保留在存储中，历版记录不变。
    </ConfirmDialog>
  )
}
