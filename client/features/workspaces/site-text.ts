import { currentSitePolicy } from '#client/core/workspace/site-policy.ts'

export const isUsSite = (): boolean => currentSitePolicy()?.key === 'us'

/** Picks the words of the page's site: its people read Chinese, except on the site for the United States. */
export const siteText = (chinese: string, english: string): string => (isUsSite() ? english : chinese)
