// Builds the page for a phone's packaging, which opens it from a `file:` address. Browsers refuse module scripts and
// every `crossorigin` request there, so the page gets relative paths and one classic script that holds everything.
import type { Plugin } from 'vite'

export function deviceBuild(): Plugin {
  return {
    name: 'device-build',
    config: ({ build }) => ({
      base: './',
      build: {
        outDir: build?.outDir ?? 'dist-device',
        sourcemap: false,
        cssCodeSplit: false,
        modulePreload: false,
        chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
        // Vite's loader for chunks mentions import.meta, which a classic script lacks. Without chunks it is never read.
        rolldownOptions: { output: { format: 'iife' }, transform: { define: { 'import.meta': '{}' } } },
      },
    }),
    transformIndexHtml: {
      order: 'post',
      handler: (html) =>
        html
          .replace(/(<meta name="build-platform" content=")[^"]*/, '$1device')
          .replace(/\s*<link[^>]* rel="preload"[^>]*>/g, '')
          .replaceAll(' type="module"', ' defer')
          .replaceAll(' crossorigin', ''),
    },
  }
}
