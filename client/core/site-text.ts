import { isUsSite } from './sites.ts'

/** Picks the words of the page's site: its people read Chinese, except on the site for the United States. */
export const siteText = (chinese: string, english: string): string => (isUsSite() ? english : chinese)
