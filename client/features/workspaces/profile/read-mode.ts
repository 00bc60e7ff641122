/**
 * Outside the edit mode a form is read: its values keep their full contrast and lose the look of something to fill in.
 */
export const readMode = [
  '[&_:is(input,textarea,[role=combobox]):disabled]:cursor-default',
  '[&_:is(input,textarea,[role=combobox]):disabled]:border-transparent',
  '[&_:is(input,textarea,[role=combobox]):disabled]:bg-muted/60',
  '[&_:is(input:not([type=date]),textarea,[role=combobox]):disabled]:opacity-100',
  '[&_[role=combobox]:disabled>svg]:hidden',
  '[&_[data-slot=day-input]:has(:disabled)]:border-transparent [&_[data-slot=day-input]:has(:disabled)]:opacity-100',
  '[&_[data-slot=day-input]:has(:disabled)]:bg-muted/60 [&_[data-slot=day-input]>:disabled]:bg-transparent',
  '[&_[data-slot=day-input]>button]:hidden',
  '[&_label]:opacity-100!',
]
