/* The look that the dropdown menu, the context menu and the option list share. */

export const menuPanel = [
  'floating-panel z-50 min-w-menu-content rounded-menu-content border bg-popover p-menu-content text-popover-foreground',
  'shadow-lg outline-none',
]

export const menuRow = [
  'relative flex min-h-menu-item cursor-default select-none items-center gap-menu-item-gap rounded-menu-item py-1',
  'px-menu-item-x text-body outline-none focus:bg-accent focus:text-accent-foreground',
  'data-disabled:pointer-events-none data-disabled:opacity-50',
  '[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*=size-])]:size-menu-icon',
]

export const insetRow = 'pl-menu-item-inset'
