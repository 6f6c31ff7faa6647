import type { StageSource } from './CourseSource.ts'
import type { Copy } from './phrase.ts'
import { actions } from './units/actions.ts'
import { advice } from './units/advice.ts'
import { animals } from './units/animals.ts'
import { colors } from './units/colors.ts'
import { evenIf } from './units/evenIf.ts'
import { everyday } from './units/everyday.ts'
import { going } from './units/going.ts'
import { greetings } from './units/greetings.ts'
import { hiragana, katakana } from './units/kana.ts'
import { likes } from './units/likes.ts'
import { nuances } from './units/nuances.ts'
import { plans } from './units/plans.ts'
import { reasons } from './units/reasons.ts'
import { tastes } from './units/tastes.ts'
import { tools } from './units/tools.ts'
import { transport } from './units/transport.ts'
import { wishes } from './units/wishes.ts'

export const COURSE_ID = 'mivelo-basic'
export const COURSE_TITLE: Copy = ['Japanese', '日语', '日語']

/** The whole course. Onboarding and the path know these stages by their ids. */
export const STAGES: readonly StageSource[] = [
  {
    id: 'alphabet',
    title: ['Kana', '假名', '假名'],
    subtitle: ['Read and write both scripts', '读写平假名与片假名', '讀寫平假名與片假名'],
    entryDescription: ['I am new to Japanese', '我从零开始', '我從零開始'],
    units: [hiragana, katakana],
  },
  {
    id: 'beginner',
    artworkId: 'stage-beginner',
    title: ['Beginner', '入门', '入門'],
    subtitle: ['Your first sentences', '说出第一批句子', '說出第一批句子'],
    entryDescription: ['I can read kana', '我会读假名', '我會唸假名'],
    units: [
      greetings,
      animals,
      going,
      transport,
      likes,
      tools,
      colors,
      tastes,
      actions,
      wishes,
      evenIf,
      advice,
    ],
  },
  {
    id: 'basic',
    artworkId: 'stage-basic',
    title: ['Basic', '基础', '基礎'],
    subtitle: ['Get through the day', '应对日常生活', '應付日常生活'],
    entryDescription: ['I can have simple conversations', '我能进行简单对话', '我能進行簡單對話'],
    units: [everyday],
  },
  {
    id: 'intermediate-1',
    artworkId: 'stage-intermediate-1',
    title: ['Intermediate 1', '中级 1', '中級 1'],
    subtitle: ['Talk about plans and experiences', '谈计划与经历', '談計畫與經歷'],
    entryDescription: ['I can talk about various topics', '我能讨论多种话题', '我能討論多種話題'],
    units: [plans],
  },
  {
    id: 'intermediate-2',
    artworkId: 'stage-intermediate-2',
    title: ['Intermediate 2', '中级 2', '中級 2'],
    subtitle: ['Give reasons and opinions', '表达理由与看法', '表達理由與看法'],
    entryDescription: ['I can explain what I think', '我能说明自己的想法', '我能說明自己的想法'],
    units: [reasons],
  },
  {
    id: 'advanced',
    artworkId: 'stage-advanced',
    title: ['Advanced', '高级', '高級'],
    subtitle: ['Catch the nuances', '体会细微的语感', '體會細微的語感'],
    entryDescription: [
      'I can discuss most topics in detail',
      '我能深入讨论大多数话题',
      '我能深入討論大多數話題',
    ],
    units: [nuances],
  },
]
