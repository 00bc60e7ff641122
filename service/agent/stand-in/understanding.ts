import type { ElectronicInvoice } from '../../file-formats/index.ts'
import type { NotedDraft } from './draft-notes.ts'
import type { Facts } from './facts.ts'
import type { Sentence } from './sentence.ts'

/** What a person has said, as far as rules can take it in. */
export interface Said {
  sentence: Sentence
  facts: Facts
  /** The newest sentence with those before it, back to our last answer that asked for nothing. */
  matter: string
  /** Vouchers in the making, the newest last. */
  drafts: readonly NotedDraft[]
  /** Our last answer asked for something. */
  isAwaited: boolean
  /** What we have said since we told of the newest voucher. */
  told: string
  /** Said while another voucher was unfinished, before we asked with which to go on. */
  interrupting?: string | undefined
  /** No tool does this: whoever knows how people do it by hand may tell them. */
  isByHand?: boolean
  invoices: readonly ElectronicInvoice[]
  /** Facts by slot, where a form has sent them: as they were typed. */
  form?: Readonly<Record<string, string>> | undefined
}

export interface Heard {
  input: object
  /** The tool itself asks about what wasn't understood. Otherwise nothing is done before all is clear. */
  isOpen?: boolean
  /** What else is to be said, such as what was left aside. */
  note?: string
  /** The tool itself makes something of the files that were sent along. */
  readsFiles?: boolean
}

/**
 * How plain sentences ask for a tool while no model is set up. Whatever it takes from the sentence is understood; of all
 * tools that hear something, the one that leaves the least is meant. A text is the answer itself.
 */
export type Asked = (said: Said) => Heard | string | false | undefined
