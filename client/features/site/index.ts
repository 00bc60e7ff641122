export { siteWidth } from './site-frame.tsx'
