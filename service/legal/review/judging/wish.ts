/*
 * Carries the side, focus and playbook of a review; viewerOf turns neutral into undefined, so
 * callers can simply test for a side.
 */
import type { ReviewPerspective } from '#domain/legal/review/catalogues.ts'
import type { Side } from '../../reading/roles.ts'

/** How somebody wants a contract read. */
export interface Wish {
  perspective: ReviewPerspective
  focus?: string | null
  playbookId?: string | null
}

export const viewerOf = (perspective: ReviewPerspective): Side | undefined =>
  perspective === 'neutral' ? undefined : perspective
