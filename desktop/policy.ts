/*
 * Keeps the folders that are open to the agent with the capabilities of each, and wants a
 * confirmation before a folder or a high-risk capability is added. A folder goes from `preview` to
 * `confirmDirectory`, a capability from `request` through `confirm` to `setCapability`, and a
 * single act from `request` through `approve` to `isApproved`. Each step leaves a ticket that the
 * next one takes. The grants are read from the store on each use and written back as a whole list.
 */
import { realpathSync, statSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, isAbsolute, relative } from 'node:path'
import type { LocalDirectoryGrant, LocalDirectoryPreview, LocalPolicyStatus } from '#domain/agent/local/desktop.ts'
import { HighRiskLocalCapabilities, LocalCapabilities, type LocalCapability } from '#domain/agent/local/local-policy.ts'
import { isWithin } from './folders.ts'
import { type Store, storeIn } from './store.ts'
import { Tickets } from './tickets.ts'

interface Asked {
  root: string
  capability: LocalCapability
  /** The act of the agent that is to be allowed this once; else the capability itself. */
  operation?: string
}

const systemFolders = [
  '/bin',
  '/boot',
  '/dev',
  '/etc',
  '/lib',
  '/lib64',
  '/proc',
  '/run',
  '/sbin',
  '/sys',
  '/usr',
  '/var',
]

/**
 * Names a confirmation by what it is for, as in `write /home/a/books`, so that it cannot be spent
 * on another capability or folder.
 */
const keyOf = ({ root, capability }: Asked) => `${capability} ${root}`

/** Which folders the person has opened to the agent, and for what. */
export class LocalPolicy {
  readonly #store: Store<LocalDirectoryGrant[]>
  readonly #previews: Tickets<string>
  readonly #asked: Tickets<Asked>
  readonly #confirmed: Tickets<true>
  readonly #approved: Tickets<string>

  constructor(
    readonly folder: string,
    now: () => number = Date.now,
  ) {
    this.#store = storeIn<LocalDirectoryGrant[]>(folder, 'grants', [])
    this.#previews = new Tickets(now)
    this.#asked = new Tickets(now)
    this.#confirmed = new Tickets(now)
    this.#approved = new Tickets(now)
  }

  status(): LocalPolicyStatus {
    return { grants: this.#store.read() }
  }

  preview(path: string): LocalDirectoryPreview {
    if (!isAbsolute(path)) throw new Error('请输入绝对路径')
    // Links are resolved first, so that the objections, the ticket and what the person sees all
    // concern the real folder.
    const canonicalPath = realFolder(path)
    const reason = this.#objectionTo(canonicalPath)
    const requestId = this.#previews.issue(canonicalPath)
    return { requestId, canonicalPath, ...(reason ? { risk: 'unsafe', reason } : { risk: 'safe' }) }
  }

  #objectionTo(path: string): string | undefined {
    const home = realpathSync(homedir())
    // The outer folder comes first in `isWithin`. This line refuses a path that contains the home
    // or our own folder; the lines below refuse paths that lie inside another folder.
    if ([home, this.folder].some((inner) => isWithin(path, inner))) return '范围过大，请选择其中的一个工作文件夹'
    if (systemFolders.some((folder) => isWithin(folder, path))) return '系统目录不能授权'
    if (isWithin(this.folder, path)) return '桌面端自己的数据不能授权'
    // Looks at the first part below the home: `~/.ssh/keys` gives `.ssh/keys` and is refused,
    // while `~/work/.git` gives `work/.git` and is not caught here.
    if (isWithin(home, path) && relative(home, path).startsWith('.')) return '该目录保存着密钥和设置，不能授权'
    return undefined
  }

  /** What a confirmation is about, for the question to the person. */
  folderOf = (requestId: string): string | undefined => this.#previews.see(requestId)
  askedBy = (id: string): Asked | undefined => this.#asked.see(id)

  /** Opens the folder that was shown, for reading. */
  confirmDirectory(requestId: string): LocalPolicyStatus {
    // Taken before the checks, so a confirmation that fails needs a new preview too.
    const root = this.#previews.take(requestId)
    if (!root) throw new Error('目录确认已失效，请重新选择')
    // In the meantime something else may have taken its place.
    if (realFolder(root) !== root) throw new Error('目录可能已被移动或权限已变化')
    const objection = this.#objectionTo(root)
    if (objection) throw new Error(objection)
    const grants = this.#store.read()
    // A folder that is already open keeps its capabilities instead of falling back to reading.
    if (grants.some((grant) => grant.root === root)) return { grants }
    return this.#keep([...grants, { root, displayName: basename(root), capabilities: ['read'] }])
  }

  /** What reaches further than reading needs a confirmation, and uses it up. */
  setCapability(root: string, capability: LocalCapability, enabled: boolean): LocalPolicyStatus {
    const grant = this.grantOf(root)
    const isRisky = HighRiskLocalCapabilities.some((risky) => risky === capability)
    // Switching off, or switching on what is there already, neither needs a confirmation nor uses
    // one up.
    if (enabled && isRisky && !grant.capabilities.includes(capability)) {
      if (!this.#confirmed.take(keyOf({ root, capability }))) throw new Error('本地操作确认已失效')
    }
    // Filtering the full list keeps the capabilities in its order, and enabling one twice does not
    // double it.
    const wanted = (one: LocalCapability) => (one === capability ? enabled : grant.capabilities.includes(one))
    return this.#change(root, [{ ...grant, capabilities: LocalCapabilities.filter(wanted) }])
  }

  /**
   * Putting nothing in its place removes the grant; a root without one leaves the list as it was.
   */
  revoke = (root: string): LocalPolicyStatus => this.#change(root, [])

  request(path: string, capability: LocalCapability, operation?: string): { id: string } {
    const { root } = this.grantOf(path)
    return { id: this.#asked.issue({ root, capability, ...(operation && { operation }) }) }
  }

  /** The person allows the capability. */
  confirm(id: string): boolean {
    const asked = this.#asked.take(id)
    // The ticket is gone by now in either case, so a request brought to the wrong method has to be
    // made anew.
    if (!asked || asked.operation) return false
    // Filed under the capability and root, because `setCapability` is given those and no id.
    this.#confirmed.issue(true, keyOf(asked))
    return true
  }

  /** The person allows one act of the agent. */
  approve(id: string): boolean {
    const operation = this.#asked.take(id)?.operation
    if (!operation) return false
    // The approval keeps the id of the request, under which `isApproved` looks for it.
    this.#approved.issue(operation, id)
    return true
  }

  /** Whether this act was allowed; true only once. */
  isApproved = (id: string | undefined, operation: string): boolean =>
    id !== undefined && this.#approved.take(id) === operation

  /**
   * Only the exact root matches; a folder inside a grant counts as not granted.
   */
  grantOf(root: string): LocalDirectoryGrant {
    const grant = this.#store.read().find((one) => one.root === root)
    if (!grant) throw new Error('该目录尚未授权，请先选择本地工作目录')
    return grant
  }

  #change(root: string, next: LocalDirectoryGrant[]): LocalPolicyStatus {
    return this.#keep(this.#store.read().flatMap((grant) => (grant.root === root ? next : [grant])))
  }

  #keep(grants: LocalDirectoryGrant[]): LocalPolicyStatus {
    this.#store.write(grants)
    return { grants }
  }
}

/**
 * Gives the path with its links resolved. A path that is missing, out of reach or not a folder
 * ends in one and the same error.
 */
function realFolder(path: string): string {
  try {
    const real = realpathSync(path)
    if (statSync(real).isDirectory()) return real
  } catch {
    // As good as missing.
  }
  throw new Error('请确认路径存在且可访问')
}
