// The question, twice a year at most, how likely the user is to recommend Tolvar.
import './rating.events'
import './rating.subscriptions'
