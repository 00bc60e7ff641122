/*
 * Dialogs that ask before something is done to a user account. UserActionConfirmation serves the
 * three kinds of UserAct, taking its words from a table of questions and picking the matching
 * write; ResetPasswordDialog takes a new password through a form; UserErasureDialog spells out
 * what erasure means. The first two own their write hooks, while the erasure is handed in by the
 * parent. The parent also decides how long a dialog stays, through onClose.
 */
import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { FormControl, FormDescription, FormField, FormItem, FormLabel, FormMessage } from '#client/ui/form.tsx'
import { NewPassword, REGISTER_MIN_PASSWORD_LENGTH } from '#domain/account/rules.ts'
import type { PlatformUser } from '#domain/admin/people/users.ts'
import { PasswordInput } from '../../account/index.ts'
import {
  useBanAdminUser,
  type useDeleteAdminUser,
  useResetAdminUserPassword,
  useToggleSuperAdmin,
  useUnbanAdminUser,
} from './use-platform-users.ts'

export interface UserAct {
  kind: 'ban' | 'unban' | 'toggle-admin'
  user: PlatformUser
}

/**
 * Keyed by the kind, so a kind added to UserAct won't compile until it has a question here.
 */
const questions: Record<UserAct['kind'], (user: PlatformUser) => { title: string; text: string }> = {
  ban: ({ email }) => ({ title: '确认封禁用户', text: `封禁后，${email} 将无法登录，所有会话将被清除。` }),
  unban: ({ email }) => ({ title: '确认解封用户', text: `确认恢复 ${email} 的登录权限？` }),
  'toggle-admin': ({ email, is_super_admin: isSuper }) => ({
    title: '切换管理员权限',
    text: `确认${isSuper ? '移除' : '授予'} ${email} 的超级管理员权限？`,
  }),
}

export function UserActionConfirmation({ act: { kind, user }, onClose }: { act: UserAct; onClose: () => void }) {
  // All three hooks run whatever the kind, since hooks can't be called conditionally; run then
  // uses just one of them.
  const [ban, unban, toggle] = [useBanAdminUser(), useUnbanAdminUser(), useToggleSuperAdmin()]
  const { title, text } = questions[kind](user)
  const params = { id: user.id }
  const run = () => {
    if (kind === 'ban') return ban.mutate({ params })
    if (kind === 'unban') return unban.mutate({ params })
    // Sends the wanted end state rather than a bare switch: for a user shown as
    // super-administrator it sends false, which agrees with the word 移除 in the question.
    toggle.mutate({ params, body: { is_super_admin: !user.is_super_admin } })
  }
  return (
    <ConfirmDialog
      title={title}
      action="确认"
      variant={kind === 'ban' ? 'destructive' : 'default'}
      onConfirm={run}
      onClose={onClose}
    >
      {text}
    </ConfirmDialog>
  )
}

/**
 * The key is shared by the form field, the schema and the body sent, so renaming it here means
 * renaming it in all three.
 */
const Typed = z.object({ new_password: NewPassword })

/**
 * isReady is a first test on length alone, made on the text as typed; the full rule for a password
 * is the schema's.
 */
export function ResetPasswordDialog({ user, onClose }: { user: PlatformUser; onClose: () => void }) {
  const reset = useResetAdminUserPassword()
  return (
    <FormDialog
      title="重置密码"
      description={`为 ${user.email} 设置新密码`}
      schema={Typed}
      start={{ new_password: '' }}
      save={(body) => reset.mutateAsync({ params: { id: user.id }, body })}
      action="确认重置"
      isReady={({ new_password: typed }) => typed.length >= REGISTER_MIN_PASSWORD_LENGTH}
      onClose={onClose}
      className="max-w-md"
    >
      {({ control }) => (
        <FormField
          control={control}
          name="new_password"
          render={({ field }) => (
            <FormItem className="col-span-full">
              <FormLabel label="新密码（至少8位）" />
              <FormControl>
                <PasswordInput autoComplete="new-password" {...field} />
              </FormControl>
              <FormDescription>只能使用一次：用户登录时还须输入邮件验证码，并设置自己的密码。</FormDescription>
              <FormMessage />
            </FormItem>
          )}
        />
      )}
    </FormDialog>
  )
}

interface UserErasureDialogProps {
  user: PlatformUser
  /** Shared by the whole screen, so that nobody else can be erased while it works. */
  erasure: ReturnType<typeof useDeleteAdminUser>
  onClose: () => void
}

/**
 * The erasure is started with mutate and not awaited, so its outcome is told by the messages of
 * useDeleteAdminUser and not by this dialog.
 */
export const UserErasureDialog = ({ user, erasure, onClose }: UserErasureDialogProps) => (
  <ConfirmDialog
    title={<span className="text-destructive">注销用户</span>}
    action={erasure.isPending ? '注销中…' : '确认注销'}
    isReady={!erasure.isPending}
    onConfirm={() => erasure.mutate({ params: { id: user.id } })}
    onClose={onClose}
  >
    <div className="grid gap-2">
      <p>
        即将注销用户 <strong className="text-foreground">{user.email}</strong>。
      </p>
      <p className="font-medium text-destructive">
        此操作不可撤销。该用户的姓名、手机号、微信绑定与登录密码将被清除， 其 {user.workspace_count}{' '}
        条工作区成员关系与全部会话一并吊销。
      </p>
      <p>
        若该账号仍是某个工作区的所有者，注销会被拒绝：需先把工作区所有权转让给其他成员，或在「工作区管理」中解散该工作区。
      </p>
      <p>账簿、凭证、合同等会计档案按保存规定原样保留；只有遗留的测试账号才会被彻底删除。</p>
    </div>
  </ConfirmDialog>
)
