export const BusinessComplianceTab = () => null
