/** Keeps a long dialog's buttons in view at its edge while the fields scroll behind them. */
export const stickyFooter =
  'sticky -bottom-overlay z-10 -mx-overlay -mb-overlay gap-2 border-t bg-popover px-overlay pt-3 pb-overlay'
