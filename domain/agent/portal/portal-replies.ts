/*
 * Turns the answer of a vision model into an observation or an action. `parseVisualReply` comes
 * first and throws if there is no JSON object; its record then goes to `readPortalObservation` or
 * `readPortalTarget`. In an observation, misshapen values are dropped, emptied or left undefined
 * rather than refused, and texts and lists are cut to fixed lengths.
 */
import { isRecord } from '../../records.ts'
import { beginningOf } from '../../text.ts'
import {
  type PortalActionKind,
  type PortalActionTarget,
  type PortalFieldUpdate,
  type PortalObservation,
  type PortalTab,
  TimeoutDiagnoses,
  validatePortalAction,
} from './portal.ts'

/** Models like to wrap their JSON in a code fence. */
export function parseVisualReply(answer: string): Record<string, unknown> {
  // Trimming comes first because both patterns are anchored: a fence after a blank line would
  // otherwise stay and break the parsing.
  const text = answer
    .trim()
    .replace(/^```(json)?/i, '')
    .replace(/```$/, '')
    .trim()
  const reply: unknown = JSON.parse(text)
  // Valid JSON needn't be an object: a bare `3` parses and is refused here.
  if (!isRecord(reply)) throw new Error('视觉 Runtime 未返回对象')
  return reply
}

const longestText = 512
export const clipVisualText = (value: unknown, otherwise = ''): string =>
  typeof value === 'string' ? beginningOf(value, longestText) : otherwise

/**
 * The text 'true' gives undefined, which keeps "not told" apart from a plain false.
 */
const flag = (value: unknown): boolean | undefined => (typeof value === 'boolean' ? value : undefined)
/**
 * The null that the sample answer shows for a missing date becomes undefined here.
 */
const textOrNothing = (value: unknown): string | undefined => clipVisualText(value) || undefined

const recordsIn = (value: unknown): Record<string, unknown>[] => (Array.isArray(value) ? value.filter(isRecord) : [])

/**
 * Entries lacking an id or a page are removed before the cut, so they don't use up one of the
 * three places.
 */
export const readPortalTabs = (value: unknown): PortalTab[] =>
  recordsIn(value)
    .map(({ id, page }) => ({ id: clipVisualText(id), page: clipVisualText(page) }))
    .filter(({ id, page }) => id && page)
    .slice(0, 3)

/**
 * Undefined means that no list came, an empty list that none of its entries was usable. `note` may
 * be empty; the other three may not.
 */
const readFieldUpdates = (value: unknown): PortalFieldUpdate[] | undefined =>
  Array.isArray(value)
    ? recordsIn(value)
        .map(({ form, field, portalStatus, note }) => ({
          form: clipVisualText(form),
          field: clipVisualText(field),
          portalStatus: clipVisualText(portalStatus),
          note: clipVisualText(note),
        }))
        .filter(({ form, field, portalStatus }) => form && field && portalStatus)
        .slice(0, 50)
    : undefined

const readLayers = (value: unknown): string[] =>
  (Array.isArray(value) ? value : [])
    .filter((layer) => typeof layer === 'string')
    .map((layer) => beginningOf(layer, 200))
    .slice(0, 8)

export function readPortalObservation(reply: Record<string, unknown>): PortalObservation {
  // Null or an unknown diagnosis finds nothing, and the key is then left out of the observation.
  const timeoutDiagnosis = TimeoutDiagnoses.find((diagnosis) => diagnosis === reply.timeoutDiagnosis)
  return {
    pageObservation: {
      page: clipVisualText(reply.page, '未识别页面'),
      blockingLayers: readLayers(reply.blockingLayers),
      ...(timeoutDiagnosis && { timeoutDiagnosis }),
    },
    tabs: readPortalTabs(reply.tabs),
    authenticated: flag(reply.authenticated),
    timedOut: flag(reply.timedOut),
    selectedDate: textOrNothing(reply.selectedDate),
    inputDate: textOrNothing(reply.inputDate),
    fieldUpdates: readFieldUpdates(reply.fieldUpdates),
  }
}

/** Null when the control isn't on the page. */
export function readPortalTarget(reply: Record<string, unknown>): PortalActionTarget | null {
  // A missing `target` counts as not found, just like the null that the question asks for.
  if (reply.target === null || reply.target === undefined) return null
  const text = textOrNothing(reply.text)
  // The cast checks nothing, so an unknown kind reaches `validatePortalAction` as it came. A
  // target that isn't text arrives there as an empty string.
  return validatePortalAction({
    kind: clipVisualText(reply.kind) as PortalActionKind,
    target: clipVisualText(reply.target),
    semantic: clipVisualText(reply.semantic),
    expectedPage: clipVisualText(reply.expectedPage),
    ...(text !== undefined && { text }),
  })
}
