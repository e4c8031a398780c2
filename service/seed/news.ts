// The sample news of the ferry company, newest first.
import type { ReactionTag } from '../../src/model/conversations/reaction'
import { type Person, userIds } from './ids'
import type { Picture } from './pictures'
import type { Line, When } from './script'

export type Post = [when: When, author: Person, text: string, extras?: Extras]

interface Extras {
  /** Whether the others have read it. */
  announcement?: 'read' | 'unread'
  /** Posted to this location, and not to the whole company. */
  location?: 'harbour' | 'office'
  picture?: Picture
  reactions?: [Person, ReactionTag][]
  comments?: Line[]
  repliesDisabled?: true
}

export const posts: Post[] = [
  [
    '180m',
    'amara',
    'She is here! 🚢 The “Skarvik” arrived last night after four days at sea. Come and see her on Saturday between ten and two, families are welcome. #newferry',
    {
      announcement: 'unread',
      picture: 'morning',
      reactions: [
        ['ben', 'clap'],
        ['cara', 'like'],
        ['samira', 'like'],
        ['tomasz', 'thumb-up'],
      ],
      comments: [
        ['160m', 'samira', 'Finally a galley with a window. Thank you to everybody who fought for it!'],
        ['150m', 'yusuf', 'Is there a tour of the engine room too? My daughter has been drawing ships all week.'],
        ['120m', 'tomasz', 'Every half hour. Ear defenders come in small.'],
        [
          '95m',
          'cara',
          'The deck crew will rig the gangway at nine. We could do with two more pairs of hands for the bunting, and with somebody who knows where it went after midsummer.',
        ],
        ['70m', 'ben', 'Top shelf of the paint store. I will bring a ladder.'],
        ['45m', 'amara', 'Cinnamon buns are ordered: three hundred of them.'],
        ['20m', 'samira', 'Make that four hundred. I have met this crew.'],
      ],
    },
  ],
  [
    '1d 12:30',
    'ann',
    'Good news for early risers: the 06:10 keeps sailing all winter. Thanks to the deck crew for counting heads in the dark.',
    {
      reactions: [
        ['ben', 'clap'],
        ['cara', 'clap'],
        ['amara', 'thumb-up'],
        ['yusuf', 'like'],
      ],
      comments: [
        ['1d 13:02', 'yusuf', 'I have told the first regulars. One of them shook my hand.'],
        ['1d 13:40', 'samira', 'Then the coffee stays on from half past five.'],
      ],
    },
  ],
  [
    '2d 09:00',
    'amara',
    'From Monday, high-visibility jackets are required on the whole quay, not only on the ramp.',
    { announcement: 'unread', repliesDisabled: true },
  ],
  [
    '2d 14:10',
    'samira',
    'This week’s menu hangs in every mess. Wednesday is pancake day.',
    {
      location: 'harbour',
      picture: 'menu',
      reactions: [
        ['ann', 'like'],
        ['ben', 'like'],
      ],
    },
  ],
  [
    '3d 16:20',
    'tomasz',
    'Sea trials are over: 16.4 knots, and so quiet that I kept checking she was running. #newferry',
  ],
  ['4d 08:30', 'amara', 'Holiday wishes for December must be in by the end of the month.', { announcement: 'unread' }],
  ['5d 17:05', 'cara', 'Three porpoises kept us company all the way to Holm.', { reactions: [['ann', 'surprise']] }],
  [
    '6d 10:00',
    'ann',
    'Dan Novak joins the deck crew next week. He comes to us from the coastal freighters. Please say hello!',
    {
      reactions: [
        ['ben', 'thumb-up'],
        ['tomasz', 'clap'],
      ],
      comments: [['6d 10:35', 'cara', 'At last, somebody who can reach the top shelf of the paint store.']],
    },
  ],
  ['7d 12:15', 'yusuf', 'The new card readers are in. They work in the rain, we have checked thoroughly.'],
  ['8d 09:40', 'ben', `The gritting bins on both ramps are full. If you empty one, please tell me or @${userIds.ann}`],
  [
    '9d 11:00',
    'amara',
    'She has left the yard and is on her way to the fitting-out quay. #newferry',
    { picture: 'sunset' },
  ],
  ['10d 14:25', 'samira', 'From now on there is a vegetarian dish on every sailing, and not only the cheese roll.'],
  [
    '12d 09:15',
    'ann',
    'We carried 214,000 passengers this summer, and 97 of 100 sailings left on time. Thank you, all of you.',
    {
      reactions: [
        ['amara', 'clap'],
        ['samira', 'like'],
        ['cara', 'clap'],
      ],
      comments: [
        ['12d 10:05', 'tomasz', 'I can explain the other three.'],
        ['12d 10:20', 'ben', 'One of them was a swan.'],
        ['12d 10:40', 'ann', 'Swans have right of way.', { reactions: { ben: 'laugh' } }],
        ['12d 10:55', 'cara', 'This one knew it, too.', { repliesTo: 1 }],
        ['12d 11:10', 'yusuf', '', { picture: 'sunset' }],
      ],
    },
  ],
  ['13d 15:50', 'tomasz', 'Shore power at berth 3 is working. No more generators at night.', { location: 'harbour' }],
  [
    '15d 08:00',
    'amara',
    'Flu jabs are free for all staff, at the harbour office on Tuesdays.',
    { announcement: 'read' },
  ],
  ['16d 13:30', 'cara', 'Splicing for beginners, Thursday at four in the shed. Rope and plasters provided.'],
  ['18d 10:45', 'yusuf', 'Season passes for the winter are on sale from today.'],
  [
    '20d 16:00',
    'ben',
    'The coastguard sends thanks for our help with the drifting yacht on Sunday.',
    { reactions: [['amara', 'clap']] },
  ],
  [
    '22d 11:20',
    'samira',
    'Whoever borrowed the big ladle: no questions will be asked.',
    { reactions: [['cara', 'laugh']] },
  ],
  ['24d 09:30', 'amara', 'The votes are counted: the new ship will be called “Skarvik”. #newferry'],
  ['26d 14:00', 'tomasz', 'Old batteries go in the red box by the workshop, please, not in the blue one.'],
  ['28d 12:10', 'yusuf', 'The staff car park is being resurfaced. Until Friday, park behind the net loft.'],
  ['30d 17:30', 'cara', 'Our team came second in the harbour rowing race. There were three boats.'],
  ['33d 08:45', 'ben', 'All life jackets have passed their yearly inspection.'],
  [
    '36d 09:00',
    'amara',
    'Welcome to Tolvar! This is where you will find company news from now on.',
    { announcement: 'read' },
  ],
]
