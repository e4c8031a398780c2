// Names every feature. Importing one registers its events, subscriptions, views and tabs.
import '../features/conversations'
import '../features/liveNotices'
import '../features/media'
import '../features/messages'
import '../features/orgs'
import '../features/signIn'
import '../features/upgrade'
