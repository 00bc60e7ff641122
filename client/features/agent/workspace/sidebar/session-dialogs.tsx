/*
 * Shows the one dialog that the sidebar has asked for and carries out its change on a folder or a
 * session. `SessionDialogs` picks by `dialog.kind`; the three naming cases share `NameDialog`,
 * which differs only in words, starting value and what saving does.
 */
import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { TextField } from '#client/ui/form-fields.tsx'
import {
  useCreateSessionFolder,
  useDeleteSessionFolder,
  useRenameAgentSession,
  useUpdateSessionFolder,
} from '../../conversations/changes.ts'
import { WorkingDirectoryDialog } from '../../panel/local-controls.tsx'
import { nameOf } from './session-groups.ts'
import type { SessionDialog } from './session-view.ts'

/**
 * Trimming comes before the length checks, so a name of blanks alone is refused and blanks at the
 * ends don't count towards the 255.
 */
const Named = z.object({ name: z.string().trim().min(1, '请填写名称').max(255) })

interface NameDialogProps {
  title: string
  description?: string
  label: string
  placeholder?: string
  start?: string
  /**
   * Returns the promise of the change, so that the dialog can follow its outcome.
   */
  save: (name: string) => Promise<unknown>
  onClose: () => void
}

/**
 * `isReady` makes the same test for blanks as the schema, so the form isn't ready while the name
 * is empty.
 */
const NameDialog = ({ title, description, label, placeholder, start = '', save, onClose }: NameDialogProps) => (
  <FormDialog
    title={title}
    description={description}
    schema={Named}
    start={{ name: start }}
    action="确定"
    busy="保存中..."
    isReady={({ name }) => name.trim() !== ''}
    save={({ name }) => save(name)}
    onClose={onClose}
  >
    {({ control }) => (
      <TextField
        control={control}
        name="name"
        label={label}
        placeholder={placeholder}
        maxLength={255}
        className="col-span-full"
      />
    )}
  </FormDialog>
)

/** They lie over the list and the conversation. */
export function SessionDialogs({ dialog, onClose }: { dialog: SessionDialog; onClose: () => void }) {
  // All four changes are set up whatever the dialog, since hooks may not be called inside the
  // cases of the switch.
  const creation = useCreateSessionFolder()
  const renaming = useUpdateSessionFolder()
  const removal = useDeleteSessionFolder()
  const naming = useRenameAgentSession()
  switch (dialog.kind) {
    case 'new-folder':
      return (
        <NameDialog
          title="新建文件夹"
          label="请输入文件夹名称"
          save={(name) => creation.mutateAsync({ body: { name } })}
          onClose={onClose}
        />
      )
    // The present name is filled in to start with, and the folder is addressed by its id, so the
    // name can change freely.
    case 'rename-folder':
      return (
        <NameDialog
          title="重命名文件夹"
          description="为这个文件夹设置一个新名称"
          label="文件夹名称"
          placeholder="输入文件夹名称..."
          start={dialog.folder.name}
          save={(name) => renaming.mutateAsync({ params: { id: dialog.folder.id }, body: { name } })}
          onClose={onClose}
        />
      )
    // Only the folder's id is sent; as the dialog tells people, the sessions in it are kept.
    case 'remove-folder':
      return (
        <ConfirmDialog
          title="删除文件夹？"
          action="确认删除"
          busy="删除中..."
          onConfirm={() => removal.mutateAsync({ params: { id: dialog.folder.id } })}
          onClose={onClose}
        >
          删除后，文件夹中的会话会保留并移至“未分类”。
        </ConfirmDialog>
      )
    // Starts from the name that `nameOf` gives the session, and saves the new one as
    // `custom_name`.
    case 'rename':
      return (
        <NameDialog
          title="重命名对话"
          description="为这个对话设置一个自定义名称"
          label="对话名称"
          placeholder="输入新名称..."
          start={nameOf(dialog.session)}
          save={(name) => naming.mutateAsync({ params: { id: dialog.session.id }, body: { custom_name: name } })}
          onClose={onClose}
        />
      )
    case 'directory':
      return <WorkingDirectoryDialog onClose={onClose} />
  }
}
