// Reporting a message or a post asks for confirmation first.
import { onEvent } from '../../core/events'

declare module '../../core/events' {
  // The payload is a whole event, its name followed by its arguments.
  interface Events {
    'conversations/report-as-offensive': [report: ['report-content', ...Events['report-content']]]
  }
}

// The report is not dispatched here. It is handed to the dialog as `ok`, to be sent on
// confirmation.
onEvent('conversations/report-as-offensive', (_, report) => ({
  dispatch: [
    'mg-webui.util.effects/flag-content-confirmation-dialog',
    {
      title: 'Flag message',
      description: 'Do you want to report this conversation? We will notify someone from our team to have a look.',
      ok: report,
    },
  ],
}))
