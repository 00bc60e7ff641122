/*
 * Speaks to the desktop shell for the rest of the client: the local agent, the policy on
 * directories, the file picker and the browser for portals. Commands go through `ask`, which
 * requires a local agent, and then `send`, which checks the reply against the command's schema;
 * only the file picker calls `send` directly. Starting the agent sets `connection`, and stopping
 * it clears it. In between, the calls about permissions name the workplace taken from it. A start
 * and a prompt also carry an access token with enough time left, where one can be had.
 */
import {
  type DesktopCommand,
  desktopCommands,
  type LocalPickedFile,
  LocalRunAdmission,
  type LocalRunRequest,
  type LocalRunResult,
  type OpenCodeConnection,
  type PortalActionCommand,
  type ReplyOf,
  type Takes,
} from '#domain/agent/local/desktop.ts'
import type { LocalCapability } from '#domain/agent/local/local-policy.ts'
import { desktopBridge } from '../platform/bridges.ts'
import { detectPlatform } from '../platform/platform.ts'
import { refreshSession } from '../request/refresh-session.ts'
import { getTokens, isTokenValidFor } from '../request/tokens.ts'

/** Whether this is the desktop application with a local agent of its own. */
export const isLocalHarnessAvailable = (): boolean => detectPlatform().localHarness

/** Of this page, whatever the company; a reload forgets it, though the agent goes on running. */
let connection: OpenCodeConnection | null = null
/**
 * Plain module state: a component that reads it isn't rendered again when it changes.
 */
export const currentOpenCodeConnection = (): OpenCodeConnection | null => connection

/**
 * Sends one command and answers with the parsed reply, so callers never see a shape that
 * `desktopCommands` doesn't describe. The shell is installed apart from the client and may differ
 * from it, hence the advice to update.
 */
async function send<Name extends DesktopCommand>(
  command: Name,
  details: Takes<Name>,
  onEvent?: (event: unknown) => void,
): Promise<ReplyOf<Name>> {
  // Without a bridge the answer is undefined and goes through the same check. `onEvent` is left
  // out, not sent as undefined, when nobody listens.
  const answer = await desktopBridge()?.invoke(command, { ...details, ...(onEvent && { onEvent }) })
  const reply = desktopCommands[command].reply.safeParse(answer)
  if (!reply.success) throw new Error('桌面端的回应无法识别，请更新Zelmora桌面端后重试', { cause: reply.error })
  return reply.data as ReplyOf<Name>
}

/**
 * Refuses before anything reaches the shell, with a message that people can understand.
 */
const ask: typeof send = async (command, details, onEvent) => {
  if (!isLocalHarnessAvailable()) throw new Error('OpenCode 本地能力仅在Zelmora桌面端中可用')
  return send(command, details, onEvent)
}

/** Where the agent works, as far as this page knows. */
const workplace = () => ({
  ...(connection?.workspaceId && { workspaceId: connection.workspaceId }),
  ...(connection?.workspaceDirectory && { workspaceDirectory: connection.workspaceDirectory }),
})

/** Tokens live for minutes; an answer shouldn't outlive the one that it began with. */
const longestAnswer = 5 * 60_000
/**
 * Gives the token in hand if it is good for five more minutes, otherwise a refreshed one. With
 * three minutes left, for example, it refreshes first.
 */
async function presentToken(): Promise<string> {
  const { access } = getTokens()
  // When the refresh fails, the present token is still tried; the error below is for having none
  // at all.
  const token = isTokenValidFor(access, longestAnswer) ? access : await refreshSession('', access).catch(() => access)
  if (!token) throw new Error('请先登录并选择工作区')
  return token
}

export const getOpenCodeStatus = () => ask('opencode_status', {})
export const getOpenCodeDiagnostics = () => ask('opencode_diagnostics', {})
/**
 * Before a start on this page, `workplace` is empty and the shell gets no place.
 */
export const listOpenCodePermissions = () => ask('opencode_permissions', workplace())

export const replyOpenCodePermission = (
  requestId: string,
  reply: 'once' | 'reject',
  message: string,
  confirmationId?: string,
) =>
  ask('opencode_permission_reply', {
    requestId,
    reply,
    message,
    ...(confirmationId && { confirmationId }),
    ...workplace(),
  })

/**
 * Starts the agent for one company in one directory, and remembers the place for later calls. A
 * missing port, or 0, is left out of the command.
 */
export async function startOpenCode(
  requestedPort: number | undefined,
  workspaceId: string,
  workspaceDirectory: string,
): Promise<OpenCodeConnection> {
  const started = { workspaceId, workspaceDirectory, ...(requestedPort && { requestedPort }) }
  // Set only once the reply has been accepted; a start that fails leaves the earlier connection as
  // it was.
  connection = await ask('opencode_start', { ...started, localAgentToken: await presentToken() })
  return connection
}

export async function stopOpenCode() {
  const status = await ask('opencode_stop', {})
  // After the reply, so that a stop that fails keeps the workplace for the calls that follow.
  connection = null
  return status
}

/** Resolves when the answer is there, or the run has ended without one; rejects when the agent itself has failed. */
export async function openCodePrompt(
  request: LocalRunRequest,
  onAdmitted?: (admission: LocalRunAdmission) => void,
): Promise<LocalRunResult> {
  // The token is fetched before the run begins and isn't replaced during it.
  const details = { request, localAgentToken: await presentToken() }
  // Admission is the only event known here. For another one the error is thrown back into the
  // shell's call of `onEvent`, and `onAdmitted` hears nothing.
  return ask('opencode_prompt', details, (event) => {
    const admission = LocalRunAdmission.safeParse(event)
    if (!admission.success) throw new Error('OpenCode 返回了未知运行事件')
    onAdmitted?.(admission.data)
  })
}

export const cancelOpenCodePrompt = (requestId: string) => ask('opencode_prompt_cancel', { requestId })

/**
 * What must be the same in a stored outcome as in the one sent. `persisted` isn't among them,
 * because a retry is there to turn it from false to true.
 */
const identity = [
  'runId',
  'sessionId',
  'chatId',
  'jurisdiction',
  'nativeSessionId',
  'nativeTurnId',
  'status',
] as const satisfies readonly (keyof LocalRunResult)[]

/** Has the shell tell the service once more how a run ended. */
export async function retryNativeOutcome(
  userId: string,
  workspaceId: string,
  result: LocalRunResult,
): Promise<LocalRunResult> {
  const stored = await ask('opencode_native_outcome_retry', { request: { userId, workspaceId, result } })
  // Compared before `persisted` is looked at: a confirmation of another run says nothing about
  // this one.
  if (identity.some((name) => stored[name] !== result[name])) {
    throw new Error('OpenCode 终态重试返回了不匹配的运行身份')
  }
  // The right run, but not yet stored: it rejects, so that the caller doesn't take the outcome for
  // settled.
  if (!stored.persisted) throw new Error('OpenCode 终态重试尚未得到持久化确认')
  return stored
}

export const getLocalPolicyStatus = () => ask('local_policy_status', {})
export const previewLocalDirectory = (path: string) => ask('local_preview_directory', { path })
export const pickLocalDirectory = () => ask('local_pick_directory', {})
/**
 * Takes the id of a request, not a path, unlike the preview.
 */
export const confirmLocalDirectory = (requestId: string) => ask('local_confirm_directory', { requestId })
export const setLocalCapability = (root: string, capability: LocalCapability, enabled: boolean) =>
  ask('local_set_capability', { root, capability, enabled })
export const revokeLocalDirectory = (root: string) => ask('local_revoke_directory', { root })
/**
 * An empty operation is left out like a missing one.
 */
export const requestLocalConfirmation = (
  path: string,
  capability: LocalCapability,
  reason: string,
  operation?: string,
) => ask('local_request_confirmation', { path, capability, reason, ...(operation && { operation }) })
/**
 * The type admits only true, so a refusal can't be sent by this command.
 */
export const confirmLocalAction = (id: string, approved: true) => ask('local_confirm_action', { id, approved })
export const approveLocalAction = (id: string, approved: true) => ask('local_approve_action', { id, approved })

/**
 * Carries no details; whoever listens on `window` has to ask for the policy again.
 */
export const LOCAL_POLICY_CHANGED = 'zelm:local-policy-changed'
export const notifyLocalPolicyChanged = (): void => void window.dispatchEvent(new Event(LOCAL_POLICY_CHANGED))

/** Nothing when the person closes the picker. */
export async function pickLocalFile(): Promise<LocalPickedFile | null | undefined> {
  // Looks at the picker and not at the agent, so a desktop application without a local agent can
  // pick files too. That is why `send` is called here and not `ask`.
  if (detectPlatform().filePicker !== 'desktop') throw new Error('当前平台不支持本地文件选择')
  return send('local_pick_file', {})
}

/**
 * The calls for a portal name both the task and its run; only the spoken handoff below goes
 * without them.
 */
export const openPortalSession = (taskId: string, runtimeRunId: string) =>
  ask('tax_correction_browser_session_open', { taskId, runtimeRunId })
export const openPortal = (taskId: string, runtimeRunId: string) =>
  ask('tax_correction_browser_portal_open', { taskId, runtimeRunId })
export const capturePortal = (taskId: string, runtimeRunId: string) =>
  ask('tax_correction_browser_portal_capture', { taskId, runtimeRunId })
export const getPortalBrowserStatus = (taskId: string, runtimeRunId: string) =>
  ask('tax_correction_browser_status', { taskId, runtimeRunId })
export const performPortalAction = (taskId: string, runtimeRunId: string, action: PortalActionCommand) =>
  ask('tax_correction_browser_portal_action', { taskId, runtimeRunId, action })
/**
 * Closes one tab, while `closePortalSession` names no tab and ends the session.
 */
export const closePortalTab = (taskId: string, runtimeRunId: string, tabId: string) =>
  ask('tax_correction_browser_tab_close', { taskId, runtimeRunId, tabId })
export const closePortalSession = (taskId: string, runtimeRunId: string) =>
  ask('tax_correction_browser_session_close', { taskId, runtimeRunId })
export const speakPortalHandoff = (message: string) => ask('tax_correction_browser_speak_handoff', { message })
