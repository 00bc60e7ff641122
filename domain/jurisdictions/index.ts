// temporary, replaced in a moment
export type JurisdictionCode = 'CN' | 'HK' | 'MO' | 'US'
export interface JurisdictionProfile {
  jurisdiction: JurisdictionCode
  functional_currency: string
  reporting_currency: string
}
export type OperatingProfile = Record<string, unknown>
export interface CapabilityProfile {
  cross_border_enabled?: boolean
  inventory_enabled?: boolean
}
export const JurisdictionConfig = {
  CN: { label: '中国内地', functionalCurrency: 'CNY', usesMainlandTaxSettings: true },
  HK: { label: '中国香港', functionalCurrency: 'HKD', usesMainlandTaxSettings: false },
  MO: { label: '中国澳门', functionalCurrency: 'MOP', usesMainlandTaxSettings: false },
  US: { label: 'United States', functionalCurrency: 'USD', usesMainlandTaxSettings: false },
}
export const JurisdictionOptions = (Object.keys(JurisdictionConfig) as JurisdictionCode[]).map((value) => ({
  value,
  label: JurisdictionConfig[value].label,
}))
export const defaultJurisdictionProfile = (jurisdiction: JurisdictionCode): JurisdictionProfile => ({
  jurisdiction,
  functional_currency: JurisdictionConfig[jurisdiction].functionalCurrency,
  reporting_currency: JurisdictionConfig[jurisdiction].functionalCurrency,
})
export const emptyOperatingProfile = (): OperatingProfile => ({})
export type WorkspaceCapabilityProfile = CapabilityProfile
export interface WorkspaceCapabilities {
  jurisdiction: JurisdictionCode
  crossBorderEnabled: boolean
  hongKongLocalEnabled: boolean
  macauLocalEnabled: boolean
  inventoryEnabled: boolean
}
export const resolveWorkspaceCapabilities = (
  code?: string | null,
  profile?: CapabilityProfile | null,
): WorkspaceCapabilities => ({
  jurisdiction: 'CN',
  crossBorderEnabled: !!profile?.cross_border_enabled && code === 'CN',
  hongKongLocalEnabled: code === 'HK',
  macauLocalEnabled: code === 'MO',
  inventoryEnabled: !!profile?.inventory_enabled,
})
