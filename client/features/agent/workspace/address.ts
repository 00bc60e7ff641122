/** What an address names, or what is open: a conversation, and a chat in it. */
export interface Place {
  sessionId: string | null
  chatId: string | null
}

const isSame = (one: Place, other: Place): boolean => one.sessionId === other.sessionId && one.chatId === other.chatId

/** An address without a chat means whichever its conversation opens with. */
const leadsTo = (address: Place, open: Place): boolean =>
  address.sessionId === open.sessionId && (address.chatId === null || address.chatId === open.chatId)

export type ConversationUrlAction = 'none' | 'restore-state' | 'sync-url'

interface Standing {
  address: Place
  open: Place
  /** What both showed when they last agreed; null before the page is first shown. */
  agreed: Place | null
}

/** Whichever has changed since both agreed leads the other: a link that was followed, or a conversation just opened. */
export function resolveConversationUrlAction({ address, open, agreed }: Standing): ConversationUrlAction {
  if (isSame(address, open)) return 'none'
  const isFollowed = address.sessionId !== null && (agreed === null || !isSame(address, agreed))
  return isFollowed && !leadsTo(address, open) ? 'restore-state' : 'sync-url'
}

const without = (parameters: URLSearchParams, ...names: string[]): URLSearchParams =>
  new URLSearchParams([...parameters].filter(([name]) => !names.includes(name)))

export const stripSessionParams = (parameters: URLSearchParams): URLSearchParams =>
  without(parameters, 'session', 'chat')

export const takeNewConversationRequest = (parameters: URLSearchParams) =>
  parameters.get('new') === '1'
    ? { isRequested: true, parameters: without(parameters, 'session', 'chat', 'new') }
    : { isRequested: false, parameters }
