export { AppealButton } from './appeal-button.tsx'
