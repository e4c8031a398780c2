// Names every feature, and starts the app.
import './ui/styles/tokens.css'
import './ui/styles/base.css'
import './ui/styles/icons.css'
import './features/conversations'
import './features/messages'
import './features/signIn'
import { startApp } from './app/start'

void startApp()
