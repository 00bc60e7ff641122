/**
 * The query cache key that the landing page's published content is kept under.
 */
export const publishedKey = ['public', 'landing-page']
