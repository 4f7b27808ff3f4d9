/*
 * Shows text inputs, a search box, a textarea and checkboxes in their plain, error and disabled
 * forms. The search box and the checkboxes are controlled from state in Section, whereas the text
 * inputs and the textarea keep their own value after the initial defaultValue.
 */
import { useState } from 'react'
import { Checkbox } from '../../foundation/components/Checkbox'
import { Field } from '../../foundation/components/Field'
import { SearchInput } from '../../foundation/components/SearchInput'

export const title = 'Fields'
export const order = 2

export function Section() {
  const [query, setQuery] = useState('')
  // Drives two checkboxes in opposition: the second shows !ticked and stores the inverse of its
  // new value. Ticking it passes true, stores false and so clears the first one; exactly one of
  // the two is ticked at any time. The disabled third box is fixed to checked, whatever this state
  // holds.
  const [ticked, setTicked] = useState(true)
  return (
    <>
      <div className="gallery__columns">
        <Field label="Name" note="At most 80 characters.">
          <input className="qm-input" placeholder="Acme Corp" />
        </Field>
        <Field label="Site address" error="Jira did not answer at this address.">
          <input className="qm-input" aria-invalid defaultValue="northgate.atlassian.nte" />
        </Field>
        <Field label="Account">
          <input className="qm-input" disabled defaultValue="ines.carvalho@northgate.example" />
        </Field>
      </div>
      <div className="gallery__columns">
        <SearchInput value={query} onChange={setQuery} placeholder="Search backlog" />
        <Field label="Description">
          <textarea
            className="qm-input"
            rows={3}
            defaultValue="When the ledger answers 409 the refund worker treats it as a transport failure."
          />
        </Field>
        <div>
          <Checkbox checked={ticked} onChange={setTicked}>
            Include comments
          </Checkbox>
          <br />
          <Checkbox checked={!ticked} onChange={value => setTicked(!value)}>
            Include Confluence
          </Checkbox>
          <br />
          <Checkbox checked disabled onChange={setTicked}>
            Jira
          </Checkbox>
        </div>
      </div>
    </>
  )
}
