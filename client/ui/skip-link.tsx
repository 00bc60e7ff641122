import { giveFocus } from './give-focus.ts'
import { heard } from './heard.ts'

const contentId = 'content'

/** Marks what stands beside the menus and bars that all pages share. */
export const skipTarget = { id: contentId }

/** The first stop of a page leads past what all pages share. It shows only while it has the focus. */
export const SkipLink = () => (
  <a
    href={`#${contentId}`}
    className="sr-only focus:not-sr-only focus:fixed focus:top-2 focus:left-2 focus:z-50 focus:rounded-button focus:border focus:bg-popover focus:px-4 focus:py-2 focus:font-medium focus:text-sm focus:shadow-lg"
    onClick={(event) => {
      event.preventDefault()
      giveFocus(document.getElementById(contentId))
    }}
  >
    {heard('跳到内容', 'Skip to content')}
  </a>
)
