import { useRef } from 'react'
import { Button, type ButtonProps } from './button.tsx'

interface FileButtonProps extends ButtonProps {
  /** Of the chooser behind it. */
  label: string
  accept: string
  onFile: (file: File) => void
}

/** A button that lets people choose a file. */
export function FileButton({ label, accept, onFile, ...props }: FileButtonProps) {
  const chooser = useRef<HTMLInputElement>(null)
  return (
    <>
      <input
        ref={chooser}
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
      <Button type="button" variant="outline" onClick={() => chooser.current?.click()} {...props} />
    </>
  )
}
