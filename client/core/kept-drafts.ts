import { phoneBridge } from './platform/bridges.ts'

/*
 * Long forms outlive their page: phones end pages in the background. A draft belongs to its window, or two windows would
 * save it twice; a phone's shell has only one, and there it outlives the app.
 */

interface KeptDraft {
  content: unknown
  /** Names the work to the service, so that what is sent again after a lost answer is done once. */
  key: string
}

const prefix = 'zelm_draft'

/** Database of the files that belong to drafts (`kept-files.ts`). */
export const KEPT_FILES = 'zelm-kept-files'

const nameOf = (owner: string, address: string) => `${prefix}:${owner}:${address}`

/** A browser may refuse its storage; the draft then lives as long as its page. */
function inStorage<Result>(act: (storage: Storage) => Result): Result | undefined {
  try {
    return act(phoneBridge() ? localStorage : sessionStorage)
  } catch (error) {
    console.warn('[Drafts] Storage unavailable:', error)
    return undefined
  }
}

export function readDraft(owner: string, address: string): KeptDraft | undefined {
  const stored: unknown = inStorage((storage) => JSON.parse(storage.getItem(nameOf(owner, address)) ?? 'null'))
  const isDraft = typeof stored === 'object' && stored !== null && 'content' in stored && 'key' in stored
  return isDraft && typeof stored.key === 'string' ? { content: stored.content, key: stored.key } : undefined
}

export const writeDraft = (owner: string, address: string, draft: KeptDraft): void =>
  inStorage((storage) => storage.setItem(nameOf(owner, address), JSON.stringify(draft)))

export const removeDraft = (owner: string, address: string): void =>
  inStorage((storage) => storage.removeItem(nameOf(owner, address)))

/** The addresses at which somebody has left a draft. */
export function draftAddresses(owner: string): string[] {
  const start = nameOf(owner, '')
  const names = inStorage((storage) => Object.keys(storage)) ?? []
  return names.filter((name) => name.startsWith(start)).map((name) => name.slice(start.length))
}

const allNames = (storage: Storage) => Object.keys(storage).filter((name) => name.startsWith(`${prefix}:`))

/** The addresses of the drafts in all companies, which go with a sign-out. */
export const allDraftAddresses = (): string[] =>
  (inStorage(allNames) ?? []).map((name) => name.slice(name.indexOf('/')))

/** Whoever signs out leaves nothing behind; a session that ended by itself leaves everything. */
export function forgetDrafts(): void {
  inStorage((storage) => {
    for (const name of allNames(storage)) storage.removeItem(name)
  })
  globalThis.indexedDB?.deleteDatabase(KEPT_FILES)
}
