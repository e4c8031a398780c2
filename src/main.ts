// Loads the styles that every screen shares, and starts the app.
import './ui/styles/tokens.css'
import './ui/styles/ground.css'
import './ui/styles/icons.css'
import './ui/styles/buttons.css'
import './ui/styles/fields.css'
import './ui/styles/lists.css'
import './ui/styles/states.css'
import { startApp } from './app/start'

// Browsers that know no layered styles are too old, and keep the page as it is, which then says so.
// Not from the module itself, which an open console would parse again to say where the first log line comes from.
if ('CSSLayerBlockRule' in window) queueMicrotask(startApp)
