import { createStore } from 'zustand/vanilla'
import { failureFrom } from '#domain/failures.ts'
import { type Membership, membershipsApi, type Workspace, workspacesApi } from '#domain/workspaces/api.ts'
import { queryClient, refetchAfterSwitch } from '../cache/client.ts'
import {
  forgetWorkspaceId,
  readStoredWorkspaceId,
  storeWorkspaceId,
  workspaceIdBeforeReload,
} from '../company/current-id.ts'
import { showWarning } from '../errors/report.ts'
import { readPreferences, savePreference } from '../preferences/save.ts'
import { call } from '../request/call.ts'
import { chooseInitialWorkspace, deepLinkWorkspaceId, workspaceRecordChanged } from './choose.ts'
import { setWorkspaceScope } from './scope.ts'
import { currentSitePolicy, workspaceMatchesSite } from './site-policy.ts'

export interface WorkspaceMember extends Membership {
  id: string
  user_id: string
  created_at: null
}

export interface WorkspaceState {
  /** Whose workspaces these are. */
  userId: string | null
  currentWorkspace: Workspace | null
  currentMember: WorkspaceMember | null
  memberLoading: boolean
  memberError: Error | null
  workspaces: Workspace[]
  isLoading: boolean
  /** The list could not be read; that is not the same as having no workspace. */
  loadError: Error | null
  defaultWorkspaceId: string | null
}

export const emptyWorkspaces: WorkspaceState = {
  userId: null,
  currentWorkspace: null,
  currentMember: null,
  memberLoading: false,
  memberError: null,
  workspaces: [],
  isLoading: false,
  loadError: null,
  defaultWorkspaceId: null,
}

export const workspaceStore = createStore<WorkspaceState>(() => ({ ...emptyWorkspaces, isLoading: true }))
const { getState, setState } = workspaceStore

const asError = (error: unknown, message: string): Error => (error instanceof Error ? error : new Error(message))

export async function fetchWorkspacePreferences() {
  try {
    const { preferences: kept } = await readPreferences()
    return { defaultWorkspaceId: kept.default_workspace_id || null, lastWorkspaceId: kept.last_workspace_id || null }
  } catch (error) {
    console.warn('[Workspace] Failed to fetch workspace preferences:', error)
    return { defaultWorkspaceId: null, lastWorkspaceId: null }
  }
}

let restores = 0

/** Settles in which company a user starts; null when nobody is signed in. */
export async function restoreWorkspaces(userId: string | null): Promise<void> {
  restores += 1
  const number = restores
  if (!userId) {
    setState(emptyWorkspaces)
    setWorkspaceScope(null)
    return
  }
  setState({ ...emptyWorkspaces, userId, isLoading: true })
  try {
    const [workspaces, chosen, storedWorkspaceId] = await Promise.all([
      call(workspacesApi.list),
      fetchWorkspacePreferences(),
      readStoredWorkspaceId(),
    ])
    if (number !== restores) return
    const policy = currentSitePolicy()
    const eligible = workspaces.filter((workspace) => workspaceMatchesSite(workspace, policy)).map(({ id }) => id)
    const currentWorkspace = chooseInitialWorkspace(workspaces, {
      ...chosen,
      storedWorkspaceId,
      deepLinkedWorkspaceId: deepLinkWorkspaceId(),
      idBeforeReload: workspaceIdBeforeReload(),
      eligibleWorkspaceIds: policy?.jurisdiction ? eligible : undefined,
    })
    // Before anything shows: the first requests of the screens already name the company.
    if (currentWorkspace) storeWorkspaceId(currentWorkspace.id)
    else forgetWorkspaceId()
    setWorkspaceScope(`${userId}:${currentWorkspace?.id ?? 'none'}`)
    const { defaultWorkspaceId } = chosen
    setState({ workspaces, currentWorkspace, defaultWorkspaceId, isLoading: false })
    void refreshMember()
  } catch (error) {
    if (number !== restores) return
    console.warn('[Workspace] Failed to restore workspace:', error)
    setState({ isLoading: false, loadError: asError(error, 'Failed to load workspaces') })
  }
}

/** Reads the list again, say after an invitation was accepted, and moves to the given workspace if it is there. */
export async function reloadWorkspaces(switchTo?: string): Promise<void> {
  const { userId, isLoading } = getState()
  // A list that is still on its way may be older than what has just changed.
  if (isLoading) await restoreWorkspaces(userId)
  else {
    const workspaces = await call(workspacesApi.list)
    if (getState().userId !== userId) return
    setWorkspaces(workspaces)
  }
  if (switchTo) switchWorkspace(switchTo)
}

export function switchWorkspace(id: string, record?: Workspace): void {
  const { workspaces, currentWorkspace, userId } = getState()
  const target = record ?? workspaces.find((workspace) => workspace.id === id)
  if (!target) return
  const isOther = target.id !== currentWorkspace?.id
  if (isOther) setWorkspaceScope(`${userId ?? 'anonymous'}:${target.id}`)
  void queryClient.cancelQueries()
  storeWorkspaceId(target.id)
  setState({
    currentWorkspace: target,
    workspaces: workspaces.some((workspace) => workspace.id === target.id) ? workspaces : [...workspaces, target],
    ...(isOther && { currentMember: null }),
  })
  refetchAfterSwitch(currentWorkspace?.id ?? null, target.id)
  void refreshMember()
  savePreference('last_workspace_id', target.id).catch((error: unknown) =>
    console.warn('[Workspace] Failed to sync recent workspace:', error),
  )
}

/** After a company was deleted or left. */
export const dropWorkspace = (id: string): void =>
  closeWorkspace(id, (list) => list.filter((workspace) => workspace.id !== id))

/** To choose another one. It stays in the list, where its people see why they can't enter. */
export const leaveSuspended = (id: string): void => closeWorkspace(id, (list) => list)

/** Its pages wait behind a notice, with all that was typed in them, until the platform opens it again. */
function markSuspended(id: string, isSuspended: boolean): void {
  const change = (workspace: Workspace): Workspace =>
    workspace.id === id ? { ...workspace, is_suspended: isSuspended } : workspace
  queryClient.setQueriesData<Workspace[]>({ queryKey: ['workspaces'] }, (list) => list?.map(change))
  const { workspaces, currentWorkspace } = getState()
  setState({ workspaces: workspaces.map(change), currentWorkspace: currentWorkspace && change(currentWorkspace) })
}

/** When it was the present one, another must be chosen before anything is asked again. */
function closeWorkspace(id: string, change: (list: Workspace[]) => Workspace[]): void {
  const { workspaces, currentWorkspace, userId, defaultWorkspaceId } = getState()
  const isCurrent = currentWorkspace?.id === id
  if (isCurrent) {
    forgetWorkspaceId()
    setWorkspaceScope(`${userId ?? 'anonymous'}:none`)
  }
  queryClient.setQueriesData<Workspace[]>({ queryKey: ['workspaces'] }, (list) => list && change(list))
  const remaining = change(workspaces)
  const isGone = !remaining.some((workspace) => workspace.id === id)
  setState({
    workspaces: remaining,
    defaultWorkspaceId: isGone && defaultWorkspaceId === id ? null : defaultWorkspaceId,
    ...(isCurrent && { currentWorkspace: null, currentMember: null }),
  })
}

let defaultChanges = 0

/** Rejects when the service didn't take the choice; the old default is back then. */
export async function setDefaultWorkspace(id: string | null): Promise<void> {
  const { defaultWorkspaceId: previous } = getState()
  defaultChanges += 1
  const number = defaultChanges
  setState({ defaultWorkspaceId: id })
  try {
    await savePreference('default_workspace_id', id)
  } catch (error) {
    if (number === defaultChanges) setState({ defaultWorkspaceId: previous })
    throw error
  }
}

export function setWorkspaces(next: Workspace[] | ((previous: Workspace[]) => Workspace[])): void {
  const { workspaces: previous, currentWorkspace } = getState()
  const workspaces = typeof next === 'function' ? next(previous) : next
  const listed = workspaces.find(({ id }) => id === currentWorkspace?.id)
  const isFresher =
    currentWorkspace !== null && listed !== undefined && workspaceRecordChanged(currentWorkspace, listed)
  setState({ workspaces, currentWorkspace: isFresher ? listed : currentWorkspace })
  // One that isn't listed has just been founded here, or it is lost.
  if (isFresher || (currentWorkspace && !listed)) void refreshMember()
}

let memberRequests = 0

/** Reads what the user may do here. While the same company is read again, the known membership holds. */
export async function refreshMember(): Promise<void> {
  memberRequests += 1
  const number = memberRequests
  const { userId, currentWorkspace } = getState()
  if (!userId || !currentWorkspace) {
    setState({ currentMember: null, memberError: null, memberLoading: false })
    return
  }
  setState({ memberLoading: true, memberError: null })
  try {
    const answer = await call(membershipsApi.own, { headers: { 'x-workspace-id': currentWorkspace.id } })
    if (number !== memberRequests) return
    setState({ currentMember: memberFrom(answer, userId), memberLoading: false })
    if (currentWorkspace.is_suspended) markSuspended(currentWorkspace.id, false)
  } catch (error) {
    if (number !== memberRequests) return
    const { status = 500, reasonCode } = failureFrom(error)
    if (reasonCode === 'MEMBERSHIP_NOT_FOUND') {
      showWarning(`您已不能访问工作区「${currentWorkspace.name}」`, {
        description: '您已被移出该工作区，或该工作区已被删除。如有疑问，请联系其管理员。',
      })
      setState({ memberLoading: false })
      dropWorkspace(currentWorkspace.id)
      return
    }
    if (reasonCode === 'WORKSPACE_SUSPENDED') {
      setState({ memberLoading: false })
      markSuspended(currentWorkspace.id, true)
      return
    }
    const memberError = asError(error, 'Failed to fetch workspace membership')
    // A lost connection takes no rights away; a refusal does.
    const isRefused = status < 500
    setState({ memberError, memberLoading: false, ...(isRefused && { currentMember: null }) })
  }
}

const memberFrom = (answer: Membership, userId: string): WorkspaceMember => ({
  id: '',
  workspace_id: answer.workspace_id,
  user_id: userId,
  role: answer.role,
  permissions: answer.permissions ?? [],
  created_at: null,
  role_id: answer.role_id ?? null,
  role_display_name: answer.role_display_name ?? null,
  policy_version: answer.policy_version ?? null,
  delegable_permissions: answer.delegable_permissions ?? [],
})
