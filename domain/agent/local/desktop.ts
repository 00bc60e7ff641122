import { z } from 'zod'
import { BuiltInRules } from '../../ai/labels.ts'
import { AgentModes } from '../conversations/mode.ts'
import { LocalCapabilities } from './local-policy.ts'

const Text = z.string()
const Flag = z.boolean()
const Jurisdiction = z.enum(['CN', 'HK', 'MO', 'US'])
/** What a caller of the command doesn't read. */
const Unread = z.unknown()

export const OpenCodeStatus = z.object({
  /** "ready", "starting", "stopping" or "degraded"; anything else means that it isn't started. */
  phase: Text,
  port: z.number().nullable(),
  pid: z.number().nullable(),
  restartCount: z.number(),
  lastError: Text.optional(),
})
export type OpenCodeStatus = z.output<typeof OpenCodeStatus>

export const OpenCodeConnection = z.object({
  status: OpenCodeStatus,
  workspaceId: Text.optional(),
  workspaceDirectory: Text.optional(),
})
export type OpenCodeConnection = z.output<typeof OpenCodeConnection>

/** People copy it whole to whoever helps them, so it holds no token, password or file content. */
export const OpenCodeDiagnostics = z.object({
  manifestVersion: Text.optional(),
  versionVerified: Flag,
  sidecarSignatureStatus: Text,
  updaterStatus: Text,
  mcpBridgePresent: Flag,
  rollbackAvailable: Flag,
})
export type OpenCodeDiagnostics = z.output<typeof OpenCodeDiagnostics>

export const OpenCodePermissionRequest = z.object({ id: Text, permission: Text, patterns: z.array(Text) })
export type OpenCodePermissionRequest = z.output<typeof OpenCodePermissionRequest>

export const LocalRunRequest = z.object({
  /** Made anew for each prompt; a cancel names it. */
  requestId: z.uuid(),
  userId: z.uuid(),
  workspaceId: z.uuid(),
  workspaceDirectory: Text.optional(),
  localSessionId: Text,
  /** Those of the service, once the conversation is known there. */
  sessionId: z.uuid().optional(),
  chatId: z.uuid().optional(),
  nativeSessionId: Text.optional(),
  idempotencyKey: z.uuid(),
  question: Text,
  module: z.enum(['general', 'tax-correction-visual']),
  mode: z.enum(AgentModes),
})
export type LocalRunRequest = z.output<typeof LocalRunRequest>

export const LocalRunAdmission = z.object({
  type: z.literal('admitted'),
  runId: z.uuid(),
  sessionId: z.uuid(),
  chatId: z.uuid(),
  jurisdiction: Jurisdiction,
})
export type LocalRunAdmission = z.output<typeof LocalRunAdmission>

export const LocalRunResult = z.object({
  status: z.enum(['completed', 'failed', 'cancelled']),
  /** Whether the service has stored how the run ended. */
  persisted: Flag,
  /** Plain text, or a `ToolEnvelope` as JSON. */
  answer: Text.optional(),
  /** Says so where no model, but rules have answered. */
  intent: z.literal(BuiltInRules).optional(),
  runId: Text,
  sessionId: Text,
  chatId: Text,
  jurisdiction: Jurisdiction,
  nativeSessionId: Text.optional(),
  nativeTurnId: Text.optional(),
  /** Until then an unstored result may still be sent again. */
  leaseExpiresAt: Text.optional(),
  error: Text.optional(),
})
export type LocalRunResult = z.output<typeof LocalRunResult>

const Capability = z.enum(LocalCapabilities)

export const LocalDirectoryGrant = z.object({
  /** Its real path, with all links resolved; it identifies the grant. */
  root: Text,
  displayName: Text,
  capabilities: z.array(Capability),
})
export type LocalDirectoryGrant = z.output<typeof LocalDirectoryGrant>

export const LocalPolicyStatus = z.object({ grants: z.array(LocalDirectoryGrant) })
export type LocalPolicyStatus = z.output<typeof LocalPolicyStatus>

export const LocalDirectoryPreview = z.object({
  requestId: Text,
  canonicalPath: Text,
  /** Only what is "safe" may be granted. */
  risk: Text,
  reason: Text.optional(),
})
export type LocalDirectoryPreview = z.output<typeof LocalDirectoryPreview>

export const LocalPickedFile = z.object({ base64: Text, mimeType: Text, name: Text })
export type LocalPickedFile = z.output<typeof LocalPickedFile>

export const PortalCapture = z.object({ screenshotDataUrl: Text })
export type PortalCapture = z.output<typeof PortalCapture>

export const PortalBrowserStatus = z.object({ tabs: z.array(z.object({ tabId: Text, pageFingerprint: Text })) })
export type PortalBrowserStatus = z.output<typeof PortalBrowserStatus>

export const PortalActionCommand = z.object({
  actionId: Text,
  idempotencyKey: Text,
  kind: z.enum(['click', 'type', 'hover', 'scroll']),
  /** "viewport:120,240", or "delta:0,400" for a scroll. */
  target: Text,
  semantic: Text,
  text: Text.optional(),
})
export type PortalActionCommand = z.output<typeof PortalActionCommand>

const None = z.object({})
const Workplace = z.object({ workspaceId: Text.optional(), workspaceDirectory: Text.optional() })
const Decision = z.object({ id: Text, approved: z.literal(true) })
const PortalRun = z.object({ taskId: Text, runtimeRunId: Text })
/** The person's access token, for asking the service in their name. It goes no further than the shell. */
const localAgentToken = Text.min(1)

interface Command {
  readonly takes: z.ZodType
  readonly reply: z.ZodType
  /** What the shell tells through the channel `onEvent` while the command runs. */
  readonly events?: z.ZodType
}

/** Everything that the client asks of the desktop shell for the local agent, with what passes each way. */
export const desktopCommands = {
  opencode_status: { takes: None, reply: OpenCodeStatus },
  opencode_diagnostics: { takes: None, reply: OpenCodeDiagnostics },
  opencode_permissions: { takes: Workplace, reply: z.array(OpenCodePermissionRequest) },
  opencode_permission_reply: {
    takes: Workplace.extend({
      requestId: Text,
      reply: z.enum(['once', 'reject']),
      message: Text,
      confirmationId: Text.optional(),
    }),
    reply: Unread,
  },
  opencode_start: {
    takes: z.object({
      requestedPort: z.number().optional(),
      workspaceDirectory: Text,
      workspaceId: Text,
      localAgentToken,
    }),
    reply: OpenCodeConnection,
  },
  opencode_stop: { takes: None, reply: OpenCodeStatus },
  opencode_prompt: {
    // The token of the start is dead after minutes; each question brings the present one.
    takes: z.object({ request: LocalRunRequest, localAgentToken: localAgentToken.optional() }),
    reply: LocalRunResult,
    events: LocalRunAdmission,
  },
  opencode_prompt_cancel: { takes: z.object({ requestId: Text }), reply: Flag },
  opencode_native_outcome_retry: {
    takes: z.object({ request: z.object({ userId: Text, workspaceId: Text, result: LocalRunResult }) }),
    reply: LocalRunResult,
  },

  local_policy_status: { takes: None, reply: LocalPolicyStatus },
  local_preview_directory: { takes: z.object({ path: Text }), reply: LocalDirectoryPreview },
  local_pick_directory: { takes: None, reply: LocalDirectoryPreview.nullish() },
  local_confirm_directory: { takes: z.object({ requestId: Text }), reply: LocalPolicyStatus },
  local_set_capability: {
    takes: z.object({ root: Text, capability: Capability, enabled: Flag }),
    reply: LocalPolicyStatus,
  },
  local_revoke_directory: { takes: z.object({ root: Text }), reply: LocalPolicyStatus },
  local_request_confirmation: {
    takes: z.object({ path: Text, capability: Capability, reason: Text, operation: Text.optional() }),
    reply: z.object({ id: Text }),
  },
  local_confirm_action: { takes: Decision, reply: Flag },
  local_approve_action: { takes: Decision, reply: Flag },
  local_pick_file: { takes: None, reply: LocalPickedFile.nullish() },

  tax_correction_browser_session_open: { takes: PortalRun, reply: Unread },
  tax_correction_browser_portal_open: { takes: PortalRun, reply: Unread },
  tax_correction_browser_portal_capture: { takes: PortalRun, reply: PortalCapture },
  tax_correction_browser_status: { takes: PortalRun, reply: PortalBrowserStatus },
  tax_correction_browser_portal_action: { takes: PortalRun.extend({ action: PortalActionCommand }), reply: Unread },
  tax_correction_browser_tab_close: { takes: PortalRun.extend({ tabId: Text }), reply: Unread },
  tax_correction_browser_session_close: { takes: PortalRun, reply: Unread },
  tax_correction_browser_speak_handoff: { takes: z.object({ message: Text }), reply: Unread },
} as const satisfies Record<string, Command>

export type DesktopCommands = typeof desktopCommands
export type DesktopCommand = keyof DesktopCommands
export type Takes<Name extends DesktopCommand> = z.input<DesktopCommands[Name]['takes']>
export type ReplyOf<Name extends DesktopCommand> = z.output<DesktopCommands[Name]['reply']>
