/*
 * Starts the renderer: loads the global styles, installs the app-wide handling of keys, clicks,
 * tooltips and motion, and then draws the app.
 */
import './foundation/look/index.css'
import { createRoot } from 'react-dom/client'
import { installArrowKeys } from './foundation/layers/installArrowKeys'
import { installClickGuard } from './foundation/layers/installClickGuard'
import { installKeyGuard } from './foundation/layers/installKeyGuard'
import { installTooltips } from './foundation/layers/installTooltips'
import { installOverlayMotion } from './foundation/motion/installOverlayMotion'
import { installPressable } from './foundation/motion/installPressable'
import { App } from './shell/App'

installArrowKeys()
installClickGuard()
installKeyGuard()
installTooltips()
installPressable()
installOverlayMotion()
// The page must contain an element with the id "root", or createRoot throws.
createRoot(document.getElementById('root')!).render(<App />)
