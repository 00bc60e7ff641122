import { useState } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import type { AuthUser } from '#client/core/auth/user.ts'
import { reportError } from '#client/core/errors/report.ts'
import { call } from '#client/core/request/call.ts'
import { Avatar, AvatarFallback, AvatarImage } from '#client/ui/avatar.tsx'
import { Button } from '#client/ui/button.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Separator } from '#client/ui/separator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { profile } from '#domain/account/api.ts'
import { displayNameOf, initialsOf } from '#domain/account/display-name.ts'
import { AvatarUploadDialog } from './avatar-upload-dialog.tsx'
import { EmailCard } from './email-card.tsx'
import { SettingsCard, SettingsStack } from './settings-card.tsx'
import { ZuZezuBindingCard } from './zuzezu-binding-card.tsx'

export function ProfilePanel() {
  const { user, refreshUser } = useAuth()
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

interface PictureRowProps {
  user: AuthUser
  refreshUser: () => Promise<void>
}

function PictureRow({ user, refreshUser }: PictureRowProps) {
  const [isUploading, setUploading] = useState(false)
  const [isRemoving, setRemoving] = useState(false)
  const name = displayNameOf(user)

  const remove = async () => {
    setRemoving(true)
    try {
      await call(profile.change, { body: { avatar_url: null } })
      toast('头像已删除', { variant: 'success' })
      await refreshUser()
    } catch (error) {
      reportError(error)
    } finally {
      setRemoving(false)
    }
  }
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
            {user.avatar_url ? '更换头像' : '上传头像'}
          </Button>
          {user.avatar_url && (
            <Button variant="ghost" size="sm" disabled={isRemoving} onClick={remove}>
              {isRemoving && <LoadingIndicator label="正在删除" />}
              删除
            </Button>
          )}
        </div>
      </div>
      <AvatarUploadDialog open={isUploading} onOpenChange={setUploading} onUploadSuccess={() => void refreshUser()} />
    </div>
  )
}

function NameField({ name, refreshUser }: { name: string; refreshUser: () => Promise<void> }) {
  const [typed, setTyped] = useState(name)
  const [isSaving, setSaving] = useState(false)

  const save = async () => {
    setSaving(true)
    try {
      await call(profile.change, { body: { name: typed.trim() } })
      toast('名称已保存', { variant: 'success' })
      await refreshUser()
    } catch (error) {
      reportError(error)
    } finally {
      setSaving(false)
    }
  }
  return (
    <form
      className="grid gap-1.5"
      onSubmit={(event) => {
        event.preventDefault()
        void save()
      }}
    >
      <Label htmlFor="display-name">显示名称</Label>
      <div className="flex gap-2">
        <Input
          id="display-name"
          className="max-w-sm"
          autoComplete="name"
          placeholder="请输入显示名称"
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
        />
        <Button type="submit" disabled={isSaving || typed.trim() === ''}>
          {isSaving && <LoadingIndicator label="正在保存" />}
          保存
        </Button>
      </div>
    </form>
  )
}
