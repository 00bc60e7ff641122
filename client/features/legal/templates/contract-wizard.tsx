export const ContractWizard = (_: { dialogTitle?: string; onClose: () => void }) => null
