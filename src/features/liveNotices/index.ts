// In-app notices: a line about what somebody else has just done.
import './liveNotices.events'
import './liveNotices.subscriptions'
