import { reportError } from '#client/core/errors/report.ts'
import { call } from '#client/core/request/call.ts'
import { reloadWorkspaces } from '#client/core/workspace/store.ts'
import { toast } from '#client/ui/toaster.tsx'
import { invitationLinksApi } from '#domain/account/api.ts'

/** The invitation that a path leads back to; it lives nowhere but in that path. */
export function pendingInviteTokenOf(path: string): string | null {
  if (!URL.canParse(path, location.origin)) return null
  const { pathname, searchParams } = new URL(path, location.origin)
  return pathname === '/join' ? searchParams.get('token') : null
}

/** Joins, and makes the joined workspace the present one. */
export async function acceptInvitation(token: string): Promise<string | null> {
  const { workspace_id: id } = await call(invitationLinksApi.accept, { body: { token } })
  // The workspaces were listed before this one was among them.
  await reloadWorkspaces(id).catch(() => undefined)
  return id ?? null
}

function takeTokenFromAddress(): string {
  const url = new URL(location.href)
  const token = url.searchParams.get('token')?.trim() ?? ''
  if (token) {
    url.searchParams.delete('token')
    history.replaceState(history.state, '', url)
  }
  return token
}

/** Never fails: a sign-in stays complete when the invitation has run out. */
export async function acceptPendingInvite(
  message = '已自动加入工作区',
  token?: string | null,
  tellFailure = (error: unknown) => reportError(error, { action: '接受邀请' }),
): Promise<string | null> {
  const invitation = token?.trim() || takeTokenFromAddress()
  if (!invitation) return null
  try {
    const workspaceId = await acceptInvitation(invitation)
    toast(message, { variant: 'success' })
    return workspaceId
  } catch (error) {
    tellFailure(error)
    return null
  }
}
