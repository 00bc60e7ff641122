export const DemandLetterWizard = (_: { onClose: () => void }) => null
