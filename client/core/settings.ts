const text = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

/** Origin of the service, without a trailing slash; the page's own unless the build names another. */
export const apiBaseUrl = (text(import.meta.env.VITE_API_ORIGIN) || globalThis.location?.origin || '').replace(
  /\/+$/,
  '',
)

export const apiUrl = (path: string): string => apiBaseUrl + path

/** Domain that all sites of the product share; empty where the product has a single host. */
export const productDomain = text(import.meta.env.VITE_PRODUCT_DOMAIN).toLowerCase()

/** Host of the application where it isn't the one that `productDomain` suggests. */
export const appHost = text(import.meta.env.VITE_APP_HOST).toLowerCase()

export const isMacStoreBuild = import.meta.env.VITE_MAC_STORE_BUILD === '1'

/** Where legal affairs have a site of their own; mostly they are pages like any other. */
export const legalOrigin = text(import.meta.env.VITE_LEGAL_ORIGIN)

/** Host under which the desktop shell serves the client to itself. */
export const desktopShellHost = text(import.meta.env.VITE_DESKTOP_SHELL_HOST).toLowerCase()

/** Which companies may use the agent on their own machines, while that is being introduced. */
export const localExecutorSettings = {
  flag: import.meta.env.VITE_LOCAL_EXECUTOR_ENABLED,
  isDevelopment: import.meta.env.DEV,
  workspaces: import.meta.env.VITE_LOCAL_EXECUTOR_WORKSPACES,
  percentage: import.meta.env.VITE_LOCAL_EXECUTOR_PERCENTAGE,
}

/** Sites of ours outside the application to which a finished sign-in may lead. */
export const externalSignInHosts = text(import.meta.env.VITE_EXTERNAL_SIGN_IN_HOSTS)
  .toLowerCase()
  .split(',')
  .map((host) => host.trim())
  .concat(URL.canParse(legalOrigin) ? new URL(legalOrigin).hostname : '')
  .filter(Boolean)

/** Where people allow this product to sign them in with their ZuZezu account; nothing without the platform. */
export const zuzezuAuthorizeUrl = text(import.meta.env.VITE_ZUZEZU_AUTHORIZE_URL)
export const zuzezuClientId = text(import.meta.env.VITE_ZUZEZU_CLIENT_ID)

/** Numbers under which the authorities know the product, and where they can be looked up. */
export const icpFilings = {
  app: text(import.meta.env.VITE_ICP_APP),
  website: text(import.meta.env.VITE_ICP_WEBSITE),
  regulatorUrl: text(import.meta.env.VITE_ICP_REGULATOR_URL),
}

/** Registered name of the organisation that answers for what the AI writes. */
export const aigcContentProducer = text(import.meta.env.VITE_AIGC_CONTENT_PRODUCER) || 'Zelmora'

/** Who runs the product, and where visitors reach them. What isn't set is shown nowhere. */
export const operator = {
  name: text(import.meta.env.VITE_OPERATOR_NAME),
  contactMail: text(import.meta.env.VITE_CONTACT_MAIL),
  salesMail: text(import.meta.env.VITE_SALES_MAIL),
}

/** Where everybody can read the product's source. */
export const sourceRepository = text(import.meta.env.VITE_SOURCE_REPOSITORY)

/** Number of the app in the App Store; empty until it is there. */
export const appStoreId = text(import.meta.env.VITE_APP_STORE_ID)

/** Package that visitors are told to install. Whoever holds its name runs code on their machines, so none is assumed. */
export const npmPackage = text(import.meta.env.VITE_NPM_PACKAGE)
