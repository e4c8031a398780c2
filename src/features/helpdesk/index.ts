// The Help tab: the organisation's trees of questions, their forms and their answers.
import { defineTab } from '../../widgets/navigation/tabs.subscriptions'
import { defineView } from '../../widgets/navigation/views'
import { AnswerPage } from './AnswerPage'
import { FormPage } from './FormPage'
import { IndexPage, QuestionsPage } from './QuestionsPage'
import './answering.events'
import './browsing.events'
import './helpdesk.subscriptions'
import './loading.events'
import './helpdesk.css'

declare module '../../state/viewStack' {
  interface Views {
    'helpdesk/index-view': true
    'helpdesk/questions-view': true
    'helpdesk/question-details-view': true
    'helpdesk/answer-view': true
  }
}

defineView('helpdesk/index-view', IndexPage)
defineView('helpdesk/questions-view', QuestionsPage)
defineView('helpdesk/question-details-view', FormPage)
defineView('helpdesk/answer-view', AnswerPage)

defineTab('helpdesk', {
  name: 'Help',
  'material-icon-tag': 'help_outline',
  dispatch: ['helpdesk/show-cached-index'],
  views: new Set(['helpdesk/index-view']),
  'required-org-feature': 'helpdesk',
})
