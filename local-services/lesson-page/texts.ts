import type { CourseEnvironment } from '@/course/player/host/protocol'
import type { Copy } from '../content/course/phrase'

const TEXTS = {
  check: ['Check', '检查', '檢查'],
  continue: ['Continue', '继续', '繼續'],
  reveal: ['Show the answer', '看答案', '看答案'],
  skip: ['Skip this one', '跳过', '跳過'],
  tryAgain: ['Try again', '再试一次', '再試一次'],
  right: ['That’s right!', '答对了！', '答對了！'],
  written: ['Nicely written!', '写得真好！', '寫得真好！'],
  wrong: ['Not quite', '还差一点', '還差一點'],
  lookAgain: [
    'Have another look, then try once more.',
    '再看一看，然后再试一次。',
    '再看一看，然後再試一次。',
  ],
  rightAnswer: ['The answer', '正确答案', '正確答案'],
  progress: ['Progress', '进度', '進度'],
  inARow: ['{{count}} in a row', '连对 {{count}} 题', '連對 {{count}} 題'],
  listen: ['Listen', '听发音', '聽發音'],
  noSound: [
    'The sound can’t be played right now.',
    '发音暂不可用，请重试',
    '發音暫時無法播放，請重試',
  ],
  play: ['Play the video', '播放视频', '播放影片'],
  pause: ['Pause the video', '暂停视频', '暫停影片'],
  slow: ['Slow', '慢速', '慢速'],
  noVideo: ['The video can’t be played right now.', '视频暂时无法播放。', '影片暫時無法播放。'],
  gap: ['Gap {{count}}', '第 {{count}} 个空', '第 {{count}} 個空格'],
  yourAnswer: ['Your answer', '你的答案', '你的答案'],
  stroke: ['Stroke {{count}}', '第 {{count}} 笔', '第 {{count}} 筆'],
  showStroke: ['Write this stroke for me', '帮我写这一笔', '幫我寫這一筆'],
  coach5: ['Five in a row!', '连对五题，保持住！', '連對五題，保持下去！'],
  coach10: ['Ten in a row. Wow!', '连对十题，太厉害了！', '連對十題，太厲害了！'],
  coachcomfort: ['Mistakes help it stick', '出错也是在进步。', '出錯也是在進步。'],
  leave: ['Leave the lesson', '退出课程', '離開課程'],
  leaveQuestion: ['Leave this lesson for now?', '要暂时离开这节课吗？', '要暫時離開這節課嗎？'],
  leaveNote: [
    'Your progress in this lesson won’t be saved. Next time it starts from the beginning.',
    '退出后，本次学习进度不会保存，下次需要从头开始。',
    '離開後，這次的學習進度不會儲存，下次需要從頭開始。',
  ],
  stay: ['Keep learning', '继续学习', '繼續學習'],
  confirmLeave: ['Leave', '确认退出', '確認離開'],
  report: ['Report a problem', '反馈问题', '回報問題'],
  answer_should_be_accepted: [
    'My answer should be accepted',
    '我的答案应该算对',
    '我的答案應該算對',
  ],
  audio_problem: ['The sound is wrong', '发音有问题', '發音有問題'],
  translation_problem: ['The translation is wrong', '翻译有问题', '翻譯有問題'],
  other: ['Something else', '其他问题', '其他問題'],
  details: ['Details (optional)', '补充说明（可不填）', '補充說明（可不填）'],
  send: ['Send', '提交', '送出'],
  cancel: ['Cancel', '取消', '取消'],
  reported: ['Thank you!', '感谢反馈！', '感謝回報！'],
  notSent: ['That didn’t work. Please try again.', '提交失败，请重试。', '送出失敗，請重試。'],
  finished: ['Lesson complete!', '完成课程！', '完成課程！'],
  perfect: ['A perfect lesson!', '全部答对！', '全部答對！'],
  hard: ['You made it through', '你坚持到了最后', '你堅持到了最後'],
  hardNote: [
    'This was a hard one. Take it again soon: it will feel much easier.',
    '这节课有点难。趁还记得再学一遍，会轻松很多。',
    '這節課有點難。趁還記得再學一遍，會輕鬆很多。',
  ],
  accuracy: ['Accuracy', '正确率', '正確率'],
  time: ['Time', '用时', '用時'],
  practise: ['Review these words', '复习本课词句', '複習本課詞句'],
  notSaved: ['The lesson isn’t saved yet.', '这节课还没有保存。', '這節課還沒有儲存。'],
  saveAgain: ['Save again', '重试保存', '重新儲存'],
  outdated: ['An update is needed', '需要更新', '需要更新'],
  outdatedNote: [
    'Lessons need a newer “Android System WebView”. Please update it on this phone, or update the phone’s system.',
    '课程需要较新的“Android System WebView”。请在手机上更新它，或更新手机系统。',
    '課程需要較新的「Android System WebView」。請在手機上更新它，或更新手機系統。',
  ],
} as const satisfies Record<string, Copy>

export type TextName = keyof typeof TEXTS

let published: CourseEnvironment['messages']

/** Texts from the server go first. As in the application, their keys are the Simplified Chinese. */
export function adoptMessages(messages: CourseEnvironment['messages']): void {
  published = messages
}

/** In the language of the document. */
export function say(name: TextName, count?: number): string {
  const [english, simplified, traditional] = TEXTS[name]
  const { lang } = document.documentElement
  const own = lang === 'zh-Hant' ? traditional : lang.startsWith('zh') ? simplified : english
  return (published?.[simplified] ?? own).replace('{{count}}', String(count))
}
