import { Search } from 'lucide-react'
import type { ComponentProps } from 'react'
import { joinClassNames } from '../joinClassNames'

interface SearchInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  value: string
  onChange: (value: string) => void
  /** The placeholder is also the field's accessible name, unless that has an `aria-label`. */
  placeholder: string
}

/**
 * Not of type search: the browser would take Escape for itself and empty the field. Its children stand behind
 * the text.
 */
export function SearchInput({ onChange, placeholder, className, children, ...attributes }: SearchInputProps) {
  return (
    <div className={joinClassNames('qm-input', className)}>
      <Search />
      <input
        aria-label={placeholder}
        placeholder={placeholder}
        spellCheck={false}
        onChange={event => onChange(event.target.value)}
        {...attributes}
      />
      {children}
    </div>
  )
}
