/*
 * Shows the signed-in person's picture and display name for editing, with the email and binding
 * cards below. Picture removal and the name form both write through profileApi.change, each
 * sending just its own field. The values on screen come from useAuth, so after a change
 * refreshUser has to read the user again before the new state appears here.
 */
import { useState } from 'react'
import { z } from 'zod'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import type { AuthUser } from '#client/core/auth/user.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { useSavedForm } from '#client/shell/use-saved-form.ts'
import { Avatar, AvatarFallback, AvatarImage } from '#client/ui/avatar.tsx'
import { Button } from '#client/ui/button.tsx'
import { Form } from '#client/ui/form.tsx'
import { TextField } from '#client/ui/form-fields.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Separator } from '#client/ui/separator.tsx'
import { profileApi } from '#domain/account/api.ts'
import { displayNameOf } from '#domain/account/display-name.ts'
import { initialsOf } from '#domain/account/initials.ts'
import { DisplayName } from '#domain/account/rules.ts'
import { AvatarUploadDialog } from './avatar-upload-dialog.tsx'
import { EmailCard } from './email-card.tsx'
import { SettingsCard, SettingsStack } from './settings-card.tsx'
import { ZuZezuBindingCard } from './zuzezu-binding-card.tsx'

export function ProfilePanel() {
  const { user, refreshUser } = useAuth()
  // From here on the user is known, so PictureRow can take it as a required prop.
  if (!user) return null
  return (
    <SettingsStack>
      <SettingsCard title="个人资料" description="管理你的头像和显示名称">
        <PictureRow user={user} refreshUser={refreshUser} />
        <Separator />
        <NameField key={user.name} name={user.name ?? ''} refreshUser={refreshUser} />
      </SettingsCard>
      <EmailCard />
      <ZuZezuBindingCard />
    </SettingsStack>
  )
}

/**
 * Both come from the panel's single useAuth call, so the row shows the same user that refreshUser
 * renews.
 */
interface PictureRowProps {
  user: AuthUser
  refreshUser: () => Promise<void>
}

/**
 * An empty avatar_url and one that starts with "data:" both count as no picture: the button then
 * says 上传头像 and there is nothing to delete. With an ordinary image address it says 更换头像 and the
 * delete button joins it.
 */
function PictureRow({ user, refreshUser }: PictureRowProps) {
  const [isUploading, setUploading] = useState(false)
  const removal = useWrite(profileApi.change, {
    action: '删除头像',
    done: '头像已删除',
    // The row keeps no copy of the picture, so without this the deleted one would stay on screen.
    // The promise isn't waited for.
    onDone: () => void refreshUser(),
  })
  // Serves twice: as the picture's alternative text and as the source of the initials that stand
  // in for it.
  const name = displayNameOf(user)
  // Without a picture the initials stand there.
  const hasPicture = user.avatar_url !== '' && !user.avatar_url.startsWith('data:')
  return (
    <div className="flex items-center gap-4">
      <Avatar className="size-16">
        <AvatarImage src={user.avatar_url} alt={name} />
        <AvatarFallback className="text-base">{initialsOf(name)}</AvatarFallback>
      </Avatar>
      <div className="grid min-w-0 gap-2">
        <div>
          <h3 className="font-medium text-body">头像</h3>
          <p className="text-muted-foreground text-sm">支持 JPG, PNG, WebP, GIF 格式，最大 10MB</p>
        </div>
        <div className="flex gap-2">
          <Button variant="outline" size="sm" onClick={() => setUploading(true)}>
            {hasPicture ? '更换头像' : '上传头像'}
          </Button>
          {hasPicture && (
            <Button
              variant="ghost"
              size="sm"
              disabled={removal.isPending}
              onClick={() => removal.mutate({ body: { avatar_url: null } })}
            >
              {removal.isPending && <LoadingIndicator label="正在删除" />}
              删除
            </Button>
          )}
        </div>
      </div>
      <AvatarUploadDialog open={isUploading} onOpenChange={setUploading} onUploadSuccess={() => void refreshUser()} />
    </div>
  )
}

/**
 * The key must match the TextField's name and the field that is sent, as the form's values become
 * the request body unchanged.
 */
const Name = z.object({ name: DisplayName })

/**
 * The panel keys this by user.name, so a changed name mounts a fresh form that starts from it. A
 * missing name arrives as an empty string.
 */
function NameField({ name, refreshUser }: { name: string; refreshUser: () => Promise<void> }) {
  const saving = useWrite(profileApi.change, {
    action: '保存显示名称',
    done: '名称已保存',
    onDone: () => void refreshUser(),
  })
  // mutateAsync returns a promise, so the form can wait for the save and learn of its failure;
  // mutate would return nothing to wait for.
  const form = useSavedForm({ schema: Name, start: { name }, save: (body) => saving.mutateAsync({ body }) })
  // The button also looks at the trimmed name: three spaces become an empty string and keep it
  // disabled.
  const { control, isSaving, submit } = form
  return (
    <Form {...form}>
      <form noValidate onSubmit={submit} className="flex items-start gap-2">
        <TextField
          control={control}
          name="name"
          label="显示名称"
          autoComplete="name"
          placeholder="请输入显示名称"
          className="w-full max-w-sm"
        />
        <Button type="submit" className="mt-6.5" disabled={isSaving || form.watch('name').trim() === ''}>
          {isSaving && <LoadingIndicator label="正在保存" />}
          保存
        </Button>
      </form>
      {form.question}
    </Form>
  )
}
