const text = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

/** Origin of the service, without a trailing slash; the page's own unless the build names another. */
export const apiBaseUrl = (text(import.meta.env.VITE_API_ORIGIN) || globalThis.location?.origin || '').replace(
  /\/+$/,
  '',
)

export const apiUrl = (path: string): string => apiBaseUrl + path

/** Domain that all sites of the product share; empty where the product has a single host. */
export const productDomain = text(import.meta.env.VITE_PRODUCT_DOMAIN).toLowerCase()

export const isMacStoreBuild = import.meta.env.VITE_MAC_STORE_BUILD === '1'
