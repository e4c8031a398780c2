// The text of a question, above the answers that a menu offers.
import { defineMenuPanel } from './panels'

export interface Texts {
  title: string
  description: string
}

export const questionItem = defineMenuPanel('question', ({ title, description }: Texts) => (
  <div className="context-menu-question">
    <h2>{title}</h2>
    <p>{description}</p>
  </div>
))
