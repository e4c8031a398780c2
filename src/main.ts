// Loads the styles that every screen shares, and starts the app.
import './ui/styles/tokens.css'
import './ui/styles/ground.css'
import './ui/styles/icons.css'
import './ui/styles/buttons.css'
import './ui/styles/fields.css'
import './ui/styles/lists.css'
import './ui/styles/states.css'
import './ui/styles/highContrast.css'
import { startApp } from './app/start'
import './ui/styles/end.css'

// A browser without layered styles is too old. It keeps the page of index.html, which then says so.
// The start waits for the end of this script. With the console open, the browser would otherwise parse the whole script
// again, to find the line that wrote the first log entry.
if ('CSSLayerBlockRule' in window) queueMicrotask(startApp)

// index.html looks for this once the script is loaded.
Object.assign(window, { isWhole: true })
