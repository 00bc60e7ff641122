import { type Ref, useRef } from 'react'
import { Button, type ButtonProps } from './button.tsx'

export interface FileChoice {
  /** Of the chooser behind the button. */
  label: string
  accept: string
  onFile: (file: File) => void
}

/** The browser's own chooser, out of sight: a button opens it by a click. */
export const FileChooser = ({ ref, label, accept, onFile }: FileChoice & { ref: Ref<HTMLInputElement> }) => (
  <input
    ref={ref}
    type="file"
    accept={accept}
    hidden
    aria-label={label}
    onChange={({ target }) => {
      const [file] = target.files ?? []
      // The same file can then be chosen again, such as after it was mended.
      target.value = ''
      if (file) onFile(file)
    }}
  />
)

/** A button that lets people choose a file. */
export function FileButton({ label, accept, onFile, ...props }: ButtonProps & FileChoice) {
  const chooser = useRef<HTMLInputElement>(null)
  return (
    <>
      <FileChooser ref={chooser} label={label} accept={accept} onFile={onFile} />
      <Button type="button" variant="outline" onClick={() => chooser.current?.click()} {...props} />
    </>
  )
}
