export const ContractWizard = (_: { onClose: () => void }) => null
