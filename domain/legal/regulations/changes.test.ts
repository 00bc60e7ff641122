/*
 * Pins the label that handoffKnowledgeStatusLabel gives an entry for its review status, its two
 * flags and its exclusion reason.
 */
import { expect, it } from 'vitest'
import { handoffKnowledgeStatusLabel } from './changes.ts'

// The archived row is also published and indexed, so it fails once the publishing checks come
// first.
it.each([
  ['archived', true, true, null, '历史版本'],
  ['reviewed', true, true, null, '已发布，可用于问答'],
  ['reviewed', true, false, null, '已发布，正在建立检索索引'],
  ['reviewed', true, true, 'not_yet_effective', '已发布，尚未生效，不用于问答'],
  ['reviewed', false, false, 'not_published', '已审核，待发布'],
  ['draft', false, false, 'review_status:draft', '草稿待审'],
] as const)(
  'says of an entry %s, published %s, indexed %s, kept out by %s: %s',
  (kb_review_status, kb_is_published, kb_is_vectorized, kb_exclusion_reason, label) =>
    expect(
      handoffKnowledgeStatusLabel({ kb_review_status, kb_is_published, kb_is_vectorized, kb_exclusion_reason }),
    ).toBe(label),
)
