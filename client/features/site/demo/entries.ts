/*
 * Short builders that turn positional values into records of the demo.
 */
import type { Icon } from '@phosphor-icons/react'
import type { DemoAction, DemoCapability, DemoMetric } from './records.ts'

/**
 * Without a targetId the key is left out, not set to undefined.
 */
export const action = (icon: Icon, label: string, targetId?: string): DemoAction => ({
  label,
  icon,
  ...(targetId && { targetId }),
})

/**
 * Numbers become text here: 12 is stored as '12'.
 */
export const metric = (icon: Icon, label: string, value: number | string, note: string): DemoMetric => ({
  label,
  value: String(value),
  note,
  icon,
})

export const capability = (label: string, status: string, value: number | string, detail: string): DemoCapability => ({
  label,
  status,
  value: String(value),
  detail,
})
