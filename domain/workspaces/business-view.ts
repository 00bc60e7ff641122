/*
 * Decides whether a line of business asked for by key is known, and whether the company's
 * capabilities enable it. An unknown key gives null, while a known one that isn't enabled still
 * gives a context, marked `unavailable`, so that a page can tell the two apart.
 */
import { type CapabilityProfile, resolveWorkspaceCapabilities } from '../jurisdictions/index.ts'

/**
 * The key type and the check at run time both follow from this object; a new key also needs its
 * capability in `isEnabled`.
 */
const labels = { 'cross-border': '跨境业务', hk: '香港业务', mo: '澳门业务' } as const
type BusinessViewKey = keyof typeof labels

export interface BusinessViewContext {
  key: BusinessViewKey
  status: 'active' | 'unavailable'
  label: string
  functionalCurrency: string
}

interface ViewedWorkspace {
  jurisdiction?: string | null
  capabilityProfile?: CapabilityProfile | null
  functionalCurrency?: string | null
}

/**
 * `Object.hasOwn` refuses inherited names such as "toString", which `in` would let through.
 */
const isBusinessView = (key: string | null | undefined): key is BusinessViewKey =>
  typeof key === 'string' && Object.hasOwn(labels, key)

/** Whether a page may narrow itself to the line of business that its address asks for. */
export function resolveBusinessViewContext(
  key: string | null | undefined,
  { jurisdiction, capabilityProfile, functionalCurrency }: ViewedWorkspace,
): BusinessViewContext | null {
  if (!isBusinessView(key)) return null
  const capabilities = resolveWorkspaceCapabilities(jurisdiction, capabilityProfile)
  const isEnabled = {
    'cross-border': capabilities.crossBorderEnabled,
    hk: capabilities.hongKongLocalEnabled,
    mo: capabilities.macauLocalEnabled,
  }[key]
  // `||` also replaces an empty currency with CNY, not just a missing one.
  return {
    key,
    status: isEnabled ? 'active' : 'unavailable',
    label: labels[key],
    functionalCurrency: functionalCurrency || 'CNY',
  }
}
