/*
 * Shows the sections of the catalog on one page, with a rail of links and of buttons for theme and
 * font. The title of a section is both its id and the target of its link. Each choice is held in
 * state, and from there it is written to the root element and to the address, so a reload brings
 * it back.
 */
import './gallery.css'
import { useEffect, useState } from 'react'
import { themeCatalog } from '../../shared/workspaces/themes'
import { QuartzMillLogo } from '../foundation/components/QuartzMillLogo'
import { joinClassNames } from '../foundation/joinClassNames'
import { sections } from './sections'

/**
 * Each id is the label of its button, the value in the address and the value on the root element.
 */
const FONTS = ['inter', 'system', 'jetbrains-mono']

/** Every component in every state. The address keeps the choice: /gallery/?theme=glacier&font=system#Buttons */
export function Gallery() {
  const [theme, setTheme] = useChoice('theme', 'void')
  const [font, setFont] = useChoice('font', 'inter')
  return (
    <div className="gallery">
      <nav className="gallery__rail qm-scroll">
        <QuartzMillLogo className="titlebar-logo" />
        <div>
          {sections.map(({ title }) => (
            <a key={title} className="qm-nav-item" href={`#${title}`}>
              {title}
            </a>
          ))}
        </div>
        <div className="gallery__themes">
          {themeCatalog.map(({ id, name }) => (
            <button
              key={id}
              type="button"
              className={joinClassNames('gallery__theme', id === theme && 'gallery__theme--chosen')}
              data-theme={id}
              data-tooltip={name}
              aria-label={name}
              aria-pressed={id === theme}
              onClick={() => setTheme(id)}
            />
          ))}
        </div>
        <div className="gallery__fonts">
          {FONTS.map(id => (
            <button
              key={id}
              type="button"
              className="qm-btn qm-btn--small qm-btn--ghost"
              aria-pressed={id === font}
              onClick={() => setFont(id)}
            >
              {id}
            </button>
          ))}
        </div>
      </nav>
      <main className="gallery__page qm-scroll">
        {sections.map(({ title, Section }) => (
          <section key={title} id={title} className="gallery__section">
            <h2 className="qm-heading__title">{title}</h2>
            <div className="gallery__stage">
              <Section />
            </div>
          </section>
        ))}
      </main>
    </div>
  )
}

function useChoice(name: 'theme' | 'font', fallback: string) {
  // The address is read for the first render only. From then on the state leads and the address
  // follows.
  const [chosen, setChosen] = useState(() => new URLSearchParams(location.search).get(name) ?? fallback)
  useEffect(() => {
    document.documentElement.dataset[name] = chosen
    const address = new URL(location.href)
    address.searchParams.set(name, chosen)
    // Replacing the entry keeps the back button free of a step for each choice. The address is
    // copied from the present one, so the section after "#" and the other choice stay: setting the
    // font leaves "theme=glacier" in place.
    history.replaceState(null, '', address)
  }, [name, chosen])
  return [chosen, setChosen] as const
}
