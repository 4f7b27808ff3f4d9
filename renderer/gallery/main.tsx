/*
 * Installs the tooltip, press and overlay behaviour once, outside React, then renders the gallery
 * in strict mode into the element 'root', which the page must have.
 */
import '../foundation/look/index.css'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { installTooltips } from '../foundation/layers/installTooltips'
import { installOverlayMotion } from '../foundation/motion/installOverlayMotion'
import { installPressable } from '../foundation/motion/installPressable'
import { Gallery } from './Gallery'

installTooltips()
installPressable()
installOverlayMotion()
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Gallery />
  </StrictMode>,
)
