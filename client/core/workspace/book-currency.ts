import { useWorkspace } from './workspace-provider.tsx'

/** The currency in which the present company keeps its books. */
export const useBookCurrency = (): string =>
  useWorkspace().currentWorkspace?.jurisdiction_profile.functional_currency ?? 'CNY'
