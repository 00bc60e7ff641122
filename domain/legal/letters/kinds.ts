/*
 * Keeps the wording for letter numbers and delivery methods; the types and the list of values are
 * taken from the keys of these tables.
 */
import { keysOf, type Option } from '../../options.ts'

/** Letters of a series, each sterner than the one before. */
export const DemandLetterToneLabels = {
  1: '第1封：礼貌提醒',
  2: '第2封：正式警告',
  3: '第3封：最后通牒',
} as const
export type LetterNumber = keyof typeof DemandLetterToneLabels

export const DeliveryMethodLabels = {
  ems: 'EMS 挂号信',
  in_person: '当面送达',
  notarized: '公证送达',
} as const
export type DeliveryMethod = keyof typeof DeliveryMethodLabels
export const DeliveryMethods = keysOf(DeliveryMethodLabels)

/**
 * A method added to the labels has to be added here by hand, as the type lets an incomplete list
 * pass.
 */
export const DeliveryMethodOptions: readonly Option<DeliveryMethod>[] = [
  { value: 'ems', label: 'EMS 挂号（推荐）' },
  { value: 'in_person', label: DeliveryMethodLabels.in_person },
  { value: 'notarized', label: DeliveryMethodLabels.notarized },
]
