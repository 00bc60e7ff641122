/** What only screen readers tell, in the language that the site says it has. */
export const heard = (chinese: string, english: string): string =>
  document.documentElement.lang.startsWith('en') ? english : chinese
