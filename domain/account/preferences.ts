/** Sections of the settings that have no path of their own. */
export const PreferenceNames = { appearance: '界面与外观', navigation: '导航与布局' } as const
