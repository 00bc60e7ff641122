import type { Serializable } from 'node:child_process'
import type { PoolConfig } from 'pg'
import type { Limits, Whose } from '../fair-turns.ts'

/** Work of one process for which the whole house has a line. */
export interface Waiting {
  turn: number
  line: string
  limits: Limits
  whose: Omit<Whose, 'signal'>
  patience: number | undefined
}

/** What a process at work says to its parent. */
export type Said = { asks: 'database' } | { isHere: string; port: number } | Waiting | { isOver: number }

/** What its parent says to it. */
export type Told = { database: PoolConfig } | { begins: number } | { isRefused: number } | { left: string[] }

/** Whoever is about to end, or has ended, needs no answer. */
const unheard = () => {}

export const sayToParent = (words: Said) => void process.send?.(words, undefined, undefined, unheard)

interface Child {
  send: (words: Serializable, unheard: () => void) => boolean
}
export const tell = (child: Child, words: Told) => void child.send(words as Serializable, unheard)
