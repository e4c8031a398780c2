// Names every feature. Importing one registers its events, subscriptions, views and tabs.
import '../features/conversations'
import '../features/media'
import '../features/messages'
import '../features/signIn'
import '../features/liveNotices'
