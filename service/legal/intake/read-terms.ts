import { inOwnThread } from '../../core/own-thread.ts'
import { orderToModel } from '../reading/orders-to-model.ts'
import { textOf } from '../reading/paragraphs.ts'
import { factsIn } from './by-rules.ts'

/** Who writes to the machine that reads a contract has nothing to agree with the other side. */
function withoutOrders(text: string): { text: string; warnings: string[] } {
  const lines = text.split(/(?<=[。\n])/)
  const kept = lines.filter((line) => !orderToModel.test(line.replace(/\s/g, '')))
  const isClean = kept.length === lines.length
  return { text: kept.join(''), warnings: isClean ? [] : ['文件中有写给 AI 的要求，已忽略，请核对原文'] }
}

/** What the rules find in a contract, and its text as a model may see it. */
export const readTerms = inOwnThread('contract terms', (pages: readonly string[]) => {
  const { text, warnings } = withoutOrders(textOf(pages))
  return { text, warnings, facts: factsIn(text) }
})
