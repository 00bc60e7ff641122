export { LaborContractWizard } from './contracts/labor-contract-wizard.tsx'
