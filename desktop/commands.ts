/*
 * Turns named requests from the page into calls on the agent, its runs and the policy of folders.
 * `runCommand` looks the name up, checks the arguments against their schema and hands the parsed
 * ones to a handler from `agentCommands`. The handlers share where the agent was started and the
 * token for the service: starting sets both, stopping clears them, and a prompt may bring a newer
 * token. Opening a folder or confirming an act puts a question to the person through `ask`.
 */
import { spawn } from 'node:child_process'
import { readFile, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import { fileTypeFromBuffer } from 'file-type'
import type { z } from 'zod'
import {
  type DesktopCommand,
  type DesktopCommands,
  desktopCommands,
  type LocalDirectoryGrant,
  type LocalPickedFile,
  type ReplyOf,
} from '#domain/agent/local/desktop.ts'
import { LocalCapabilityLabels } from '#domain/agent/local/local-policy.ts'
import { LARGEST_FILE } from '#domain/files.ts'
import type { LocalAgent } from './agent.ts'
import type { Proposed } from './approval.ts'
import type { Pick } from './pickers.ts'
import type { LocalPolicy } from './policy.ts'
import type { LocalRuns } from './runs.ts'

type Given<Name extends DesktopCommand> = z.output<DesktopCommands[Name]['takes']>
export type Handlers = {
  [Name in DesktopCommand]?: (
    given: Given<Name>,
    tell: (event: unknown) => void,
  ) => ReplyOf<Name> | Promise<ReplyOf<Name>>
}

/** What the client asks, and who answers it here. */
export function agentCommands(
  agent: LocalAgent,
  runs: LocalRuns,
  policy: LocalPolicy,
  pick: Pick,
  ask: (question: Proposed) => Promise<boolean>,
): Handlers {
  /** Where the agent was started, and for whom it asks the service. */
  let place: { workspaceId: string; workspaceDirectory: string } | undefined
  let token = ''
  // Without a named folder, the one given at the start counts. Throws unless the agent is ready,
  // so handlers that call it only for its check stop there.
  const grantAt = (named: string | undefined): LocalDirectoryGrant => {
    const root = named ?? place?.workspaceDirectory
    if (!root || agent.status().phase !== 'ready') throw new Error('本地执行端不可用，请启动本地执行端后重试')
    return policy.grantOf(root)
  }

  return {
    opencode_status: () => agent.status(),
    opencode_diagnostics: () => {
      const manifestVersion = agent.version()
      return {
        ...(manifestVersion && { manifestVersion }),
        versionVerified: manifestVersion !== undefined,
        sidecarSignatureStatus: 'not_checked',
        updaterStatus: '未配置',
        mcpBridgePresent: manifestVersion !== undefined,
        rollbackAvailable: false,
      }
    },
    opencode_start: async ({ workspaceId, workspaceDirectory, localAgentToken }) => {
      // Asked before the start, so that a throw here leaves the agent as it was; token and place
      // are kept only once `start` has succeeded.
      policy.grantOf(workspaceDirectory)
      await agent.start()
      token = localAgentToken
      place = { workspaceId, workspaceDirectory }
      return { status: agent.status(), ...place }
    },
    opencode_stop: async () => {
      await agent.stop()
      place = undefined
      token = ''
      return agent.status()
    },
    opencode_prompt: ({ request, localAgentToken }, tell) => {
      // A token that comes with a prompt replaces the kept one, also for later prompts that bring
      // none.
      token = localAgentToken ?? token
      return runs.prompt(request, { token, grant: grantAt(request.workspaceDirectory) }, tell)
    },
    opencode_prompt_cancel: ({ requestId }) => runs.cancel(requestId),
    opencode_native_outcome_retry: ({ request }) => runs.retry(request.result),
    opencode_permissions: ({ workspaceDirectory }) => {
      grantAt(workspaceDirectory)
      return agent.permissions()
    },
    opencode_permission_reply: ({ requestId, reply, message, confirmationId, workspaceDirectory }) => {
      // Letting an act through needs a confirmation that was approved for this very request; a
      // rejection needs none.
      if (reply === 'once' && !policy.isApproved(confirmationId, requestId)) throw new Error('本地操作确认已失效')
      grantAt(workspaceDirectory)
      return agent.decide(requestId, reply, message)
    },

    local_policy_status: () => policy.status(),
    local_preview_directory: ({ path }) => policy.preview(path),
    local_pick_directory: async () => {
      const path = await pick('directory')
      return path ? policy.preview(path) : null
    },
    // What the page says of the person's word could be a script's: the person is asked where no page reaches.
    local_confirm_directory: async ({ requestId }) => {
      const act = policy.folderOf(requestId)
      if (act && !(await ask({ title: '允许本机助手读取这个文件夹？', act }))) {
        throw new Error('您没有允许，该文件夹没有开放')
      }
      return policy.confirmDirectory(requestId)
    },
    local_set_capability: ({ root, capability, enabled }) => policy.setCapability(root, capability, enabled),
    local_revoke_directory: ({ root }) => {
      runs.stopIn(root)
      return policy.revoke(root)
    },
    local_request_confirmation: ({ path, capability, operation }) => policy.request(path, capability, operation),
    local_confirm_action: async ({ id }) => {
      const asked = policy.askedBy(id)
      // A request that names an operation gets false here without a question:
      // `local_approve_action` shows the act itself, where this one would show only the folder.
      if (!asked || asked.operation) return false
      const title = `允许本机助手在这个文件夹中${LocalCapabilityLabels[asked.capability]}？`
      return (await ask({ title, act: asked.root })) && policy.confirm(id)
    },
    local_approve_action: async ({ id }) => {
      const asked = policy.askedBy(id)
      const waiting = asked?.operation ? await agent.permissions() : []
      // Looked up among what the agent has waiting now, so the person reads the agent's own
      // account of the act, not the page's. One that is no longer waiting gives false and no
      // question.
      const operation = waiting.find((one) => one.id === asked?.operation)
      if (!operation) return false
      const act = [operation.permission, ...operation.patterns].join('\n')
      return (await ask({ title: '允许本机助手执行这一步？', act })) && policy.approve(id)
    },
    local_pick_file: async () => {
      const path = await pick('file')
      return path ? readPicked(path) : null
    },
  }
}

async function readPicked(path: string): Promise<LocalPickedFile> {
  // Measured before reading, so that a file over the limit isn't loaded into memory first.
  if ((await stat(path)).size > LARGEST_FILE) throw new Error('文件过大，请选择 50 MB 以内的文件')
  const content = await readFile(path)
  // The type comes from the bytes, not from the name; content without a known signature, such as
  // plain text, goes out as `application/octet-stream`.
  const type = await fileTypeFromBuffer(content)
  return {
    base64: content.toString('base64'),
    mimeType: type?.mime ?? 'application/octet-stream',
    name: basename(path),
  }
}

/** Links lead out of the application, to the person's own browser. */
function openOutside(given: unknown): void {
  const url = new URL(String((given as { url?: unknown }).url))
  // Other kinds, such as `file:`, end here. A missing `url` has become the text `undefined`, at
  // which `new URL` has already thrown.
  if (!['http:', 'https:', 'mailto:'].includes(url.protocol)) throw new Error('该链接无法打开')
  // Without a listener, the error event of a missing `xdg-open` would end this process; `unref`
  // lets it exit without waiting for the child.
  spawn('xdg-open', [url.href], { stdio: 'ignore', detached: true })
    .once('error', () => undefined)
    .unref()
}

/** Checks what arrives as the list of commands says, before anybody acts on it. */
export async function runCommand(
  handlers: Handlers,
  name: string,
  given: unknown,
  tell: (event: unknown) => void,
): Promise<unknown> {
  if (name === 'open_external_url') return openOutside(given)
  // `hasOwn` keeps inherited names such as `toString` from passing for commands.
  const command = Object.hasOwn(desktopCommands, name) ? (name as DesktopCommand) : undefined
  const handler =
    command && (handlers[command] as ((given: unknown, tell: (event: unknown) => void) => unknown) | undefined)
  if (!handler) throw new Error('当前桌面端不支持该操作，请更新后重试')
  const checked = desktopCommands[command].takes.safeParse(given)
  if (!checked.success) throw new Error('桌面端无法识别该请求，请刷新页面后重试')
  return handler(checked.data, tell)
}
