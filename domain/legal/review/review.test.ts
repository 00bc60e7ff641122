/*
 * Checks which uploads a review takes, by type or by name, and how clause markers become labels.
 */
import { expect, it } from 'vitest'
import { localizeClauseMarkers } from './catalogues.ts'
import { isReviewableFile } from './files.ts'

// An empty type falls back on the ending, whatever its case; parameters after a semicolon are
// ignored.
it.each([
  ['合同.PDF', '', true],
  ['合同', 'application/pdf; charset=binary', true],
  ['合同.gif', 'image/gif', true],
  ['合同', 'application/vnd.openxmlformats-officedocument.wordprocessingml.document', true],
  ['合同.txt', '', true],
  ['合同.xlsx', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', false],
])('takes %s of type “%s”: %s', (name, type, isTaken) => expect(isReviewableFile({ name, type })).toBe(isTaken))

// "unheard_of" fits the pattern but has no label, so its code stays; "toString" fails the pattern
// by its capital.
it.each([
  ['[缺失:delivery]和[penalty]', '[缺失:交付条款]和[违约金]'],
  ['[unheard_of][toString]', '[unheard_of][toString]'],
])('names clauses by their labels: %s', (text, named) => expect(localizeClauseMarkers(text)).toBe(named))
