// The sample chats.
import { annAndBenLines } from './annAndBen'
import { type chatIds, type OrgName, type Person, userIds } from './ids'
import { getStaffOf } from './people'
import type { Picture } from './pictures'
import type { Line } from './script'

/**
 * Describes the sample conversations as plain data: who takes part, what was said and when, and
 * how far each person has read. Nothing here creates a thread; `chats` is only a list for other
 * code to turn into records. People, chats and orgs are referred to by their short names, which
 * the compiler checks against the tables of ids. It does not check that those who write, mute,
 * archive or have unread messages are among the `people` of that chat, so this has to be watched
 * when a chat is changed.
 */
export interface Chat {
  /**
   * The compiler refuses a key without an id, but it notices neither a key that is used twice nor
   * one that is left out. At present each of the twenty keys occurs once.
   */
  key: keyof typeof chatIds
  /**
   * Only the two museum chats set this. Ann takes part in both, so she has conversations in two
   * orgs.
   */
  org?: OrgName
  /** A chat without a name is private. */
  name?: string
  /**
   * Set for three polls and one shift swap, each of which also has a name. It is left out for an
   * ordinary private or group chat.
   */
  type?: 'poll' | 'shiftswap'
  /**
   * Names a picture rather than giving its path. Only the evening crew has one.
   */
  cover?: Picture
  /** The first of them began it. */
  people: Person[]
  /**
   * Each line holds a time, its author, the text and, where needed, extras such as reactions, a
   * picture or a translation. The time is either a number of days with a time of day, as in "2d
   * 13:10", or a number of minutes, as in "9m". The lines written out below run from the oldest to
   * the newest, which matters because `unread` counts from the end.
   */
  lines: Line[]
  /** How many of the last messages each has yet to read. */
  unread?: Partial<Record<Person, number>>
  /**
   * Either present or absent, as the type has no `false`. Only the safety drills use it.
   */
  repliesDisabled?: true
  /**
   * Holds one person, so a chat cannot be muted by two. Ann has muted the galley orders while
   * three messages there are unread to her, which shows both states together.
   */
  mutedBy?: Person
  /**
   * Like `mutedBy`, this concerns one person and not the whole chat: the dry dock is archived for
   * Ann, while the other three have it as usual.
   */
  archivedBy?: Person
}

/**
 * The lost property chat includes all of them. Yusuf is taken out of this list there and put in
 * front, because the first person is the one who began the chat, and he would otherwise be in it
 * twice.
 */
const everybody = getStaffOf('ferries')

/**
 * Ann has ten unread messages in four chats: 4 from Ben, 2 in the evening crew, 3 galley orders
 * and 1 from the museum. In the evening crew the last two lines are those of Yusuf and Tomasz, so
 * Ann has read up to Ben's answer about berth 3, while Cara lacks only the last. A mention is
 * written as @ and the user's id, taken from `userIds`, so that it stays right if the ids change.
 * A chat may also have a single person, as Ann's note to herself does.
 */
export const chats: Chat[] = [
  { key: 'annAndBen', people: ['ann', 'ben'], lines: annAndBenLines, unread: { ann: 4 } },
  {
    key: 'benAndCara',
    people: ['cara', 'ben'],
    lines: [
      ['2d 13:10', 'cara', 'The forward mooring line is chafed again, about two metres from the eye.'],
      ['2d 13:22', 'ben', 'Turn it end for end for now, I will order a new one.'],
      ['9m', 'ben', 'The new line has come. It is in the shed, behind the salt.'],
      ['6m', 'cara', 'Lovely. We will splice it after lunch.'],
    ],
  },
  {
    key: 'eveningCrew',
    name: 'Skarvik evening crew',
    cover: 'morning',
    people: ['ben', 'ann', 'cara', 'samira', 'tomasz', 'yusuf'],
    unread: { ann: 2, cara: 1 },
    lines: [
      ['1d 16:20', 'ben', 'For those who are not near the board today.', { picture: 'rota' }],
      ['1d 17:50', 'cara', 'Sunset from the bridge, no filter', { picture: 'sunset' }],
      [
        '1d 17:56',
        'samira',
        'And to think that my galley has no window.',
        { reactions: { ann: 'laugh', cara: 'like' } },
      ],
      ['140m', 'tomasz', 'The ramp sensor at berth 2 reports an obstacle again, although there is nothing there.'],
      ['139m', 'tomasz', 'I am taking it apart now. Please load over berth 3 until I say otherwise.'],
      ['134m', 'ben', 'Berth 3 is open, the terminal knows.', { repliesTo: 1 }],
      ['70m', 'yusuf', `@${userIds.ann} could you change the boards? They still say berth 2.`],
      [
        '52m',
        'tomasz',
        'No need, the sensor is fixed and we sail on time 🎉',
        { edited: true, reactions: { ben: 'clap', samira: 'clap', yusuf: 'thumb-up' } },
      ],
    ],
  },
  {
    key: 'saturdayShift',
    type: 'shiftswap',
    name: 'Deck crew needed at Skarvik harbour',
    people: ['cara', 'ann', 'ben', 'dan'],
    lines: [
      ['200m', 'cara', 'Could anybody take my early shift? My sister is getting married, at rather short notice.'],
      ['170m', 'ben', 'I can. Congratulations to her!'],
    ],
  },
  {
    key: 'crewDinner',
    type: 'poll',
    name: 'Which evening suits you for the crew dinner?',
    people: ['samira', 'ann', 'ben', 'cara', 'tomasz', 'yusuf'],
    lines: [
      ['1d 12:05', 'samira', 'I need to know by the weekend, the fish has to be ordered.'],
      ['1d 14:30', 'cara', 'Friday is also fine if we start after eight.'],
    ],
  },
  {
    key: 'newFerryName',
    type: 'poll',
    name: 'What shall we call the new ferry?',
    people: ['ann', 'ben', 'cara', 'tomasz'],
    lines: [['40d 09:00', 'ann', 'The yard wants to know before they paint the bow.']],
  },
  {
    key: 'winterJackets',
    type: 'poll',
    name: 'Which colour for the winter jackets?',
    people: ['yusuf', 'ann', 'ben', 'cara'],
    lines: [['41d 11:30', 'yusuf', 'Both have reflectors, and both cost the same.']],
  },
  {
    key: 'annAndCara',
    people: ['cara', 'ann'],
    lines: [
      ['2d 10:14', 'cara', 'My first-aid certificate runs out in January. Is there a course before then?'],
      ['2d 10:40', 'ann', 'Two, in fact. I have put you down for the first.'],
      ['2d 10:42', 'cara', 'Thank you!'],
    ],
  },
  {
    key: 'galleyOrders',
    name: 'Galley orders',
    people: ['samira', 'ann', 'yusuf'],
    mutedBy: 'ann',
    unread: { ann: 3 },
    lines: [
      ['3d 07:15', 'samira', 'For Thursday: 12 kg of coffee, 200 rolls, 4 kg of potatoes.'],
      ['3d 07:31', 'yusuf', 'Ordered. Is it a very small soup?'],
      ['3d 07:33', 'samira', '40 kg of potatoes, not 4 🥔'],
    ],
  },
  {
    key: 'annAndAmara',
    people: ['amara', 'ann'],
    lines: [
      ['4d 15:02', 'amara', 'Can you bring the fuel figures for the summer to our next meeting?'],
      ['4d 15:20', 'ann', 'Yes. They are better than we feared: sailing one knot slower saved six per cent.'],
    ],
  },
  {
    key: 'lostProperty',
    name: 'Lost property, all harbours',
    people: ['yusuf', ...everybody.filter((person) => person !== 'yusuf')],
    lines: [
      [
        '8d 16:31',
        'yusuf',
        'A child’s rucksack with a dinosaur on it, and a very sad phone call. Has anybody seen it?',
      ],
      ['8d 16:48', 'samira', 'Under table six. The dinosaur is safe.'],
      ['5d 09:20', 'yusuf', 'Seven left gloves, grey, size L, found on the car deck.'],
    ],
  },
  {
    key: 'newStarters',
    name: 'New starters',
    people: ['ann', 'ben', 'cara', 'dan'],
    unread: { dan: 2 },
    lines: [
      ['6d 13:00', 'ann', `Welcome aboard, @${userIds.dan}! Ask anything here, we have all been new once.`],
      ['6d 13:25', 'cara', 'First lesson: bring dry socks.'],
    ],
  },
  {
    key: 'annAndTomasz',
    people: ['tomasz', 'ann'],
    lines: [
      ['7d 11:08', 'tomasz', 'The port engine is due for its service. I need the ship for one night.'],
      [
        '7d 11:09',
        'tomasz',
        'Z góry dziękuję, to naprawdę pilne.',
        { translations: { en: 'Thanks in advance, it really is urgent.' } },
      ],
      ['7d 11:30', 'ann', 'She is yours on Sunday from ten.'],
    ],
  },
  {
    key: 'safetyDrills',
    name: 'Safety drills',
    people: ['ben', 'ann', 'cara', 'tomasz', 'samira'],
    repliesDisabled: true,
    lines: [['9d 15:45', 'ben', 'Rescue boat in the water in 3 minutes 40. Our best this year, well done.']],
  },
  {
    key: 'annAndSamira',
    people: ['ann', 'samira'],
    lines: [
      ['11d 12:40', 'ann', 'What was in the soup today? Three passengers have asked at the desk.'],
      ['11d 13:55', 'samira', 'Pumpkin, ginger and a secret.'],
    ],
  },
  {
    key: 'carShare',
    name: 'Car share from the north side',
    people: ['yusuf', 'ann', 'cara'],
    lines: [['14d 17:12', 'yusuf', 'Two free seats every morning, leaving the church at twenty past five.']],
  },
  { key: 'annAlone', people: ['ann'], lines: [['20d 08:02', 'ann', 'Locker 214. Ask about the printer.']] },
  {
    key: 'dryDock',
    name: 'Dry dock',
    people: ['tomasz', 'ann', 'ben', 'amara'],
    archivedBy: 'ann',
    lines: [
      ['90d 10:30', 'tomasz', 'Hull painted, propellers polished. She floats again at noon.'],
      ['90d 11:48', 'amara', 'Thank you, all. Last one out switches off the lights.'],
    ],
  },
  {
    key: 'museumGuides',
    org: 'museum',
    name: 'Weekend guides',
    people: ['ingrid', 'ann'],
    unread: { ann: 1 },
    lines: [['1d 15:05', 'ingrid', 'A coach party is coming on Sunday at two. The lighthouse lens is back on show.']],
  },
  {
    key: 'annAndIngrid',
    org: 'museum',
    people: ['ingrid', 'ann'],
    lines: [
      ['12d 17:20', 'ingrid', 'Does the company still have the bell of the first steamer?'],
      ['12d 17:42', 'ann', 'It holds the archive door open. I will ask whether you may borrow it.'],
    ],
  },
]
