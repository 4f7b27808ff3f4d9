import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

/** The page. `npx vite` serves it with the gallery of components at /gallery/. */
export default defineConfig({
  root: 'renderer',
  base: './',
  plugins: [react()],
  build: { outDir: '../build/page', emptyOutDir: true, target: 'chrome147', chunkSizeWarningLimit: 4000 },
})
