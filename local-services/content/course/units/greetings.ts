import {
  complete,
  flashcard,
  gap,
  howToSay,
  listen,
  meaningOf,
  order,
  rule,
  teach,
  watch,
} from '../cards.ts'
import type { UnitSource } from '../CourseSource.ts'
import { phrase } from '../phrase.ts'

const hello = phrase('こんにちは', ['Hello', '你好', '你好'])
const goodMorning = phrase('おはようございます', ['Good morning', '早上好', '早安'])
const thanks = phrase('ありがとう', ['Thank you', '谢谢', '謝謝'])
const goodbye = phrase('さようなら', ['Goodbye', '再见', '再見'])

const me = phrase('私[わたし]', ['I, me', '我', '我'])
const student = phrase('学生[がくせい]', ['student', '学生', '學生'])
const teacher = phrase('先生[せんせい]', ['teacher', '老师', '老師'])
const iAmAStudent = phrase('私[わたし]は 学生[がくせい] です。', [
  'I am a student.',
  '我是学生。',
  '我是學生。',
])
const he = phrase('彼[かれ]', ['he', '他', '他'])
const heIsATeacher = phrase('彼[かれ]は 先生[せんせい] です。', [
  'He is a teacher.',
  '他是老师。',
  '他是老師。',
])

const mother = phrase('母[はは]', ['my mother', '（我的）妈妈', '（我的）媽媽'])
const father = phrase('父[ちち]', ['my father', '（我的）爸爸', '（我的）爸爸'])
const friend = phrase('友達[ともだち]', ['friend', '朋友', '朋友'])
const myFriend = phrase('私[わたし]の 友達[ともだち] です。', [
  'This is my friend.',
  '这是我的朋友。',
  '這是我的朋友。',
])
const motherIsATeacher = phrase('母[はは]は 先生[せんせい] です。', [
  'My mother is a teacher.',
  '我妈妈是老师。',
  '我媽媽是老師。',
])

export const greetings: UnitSource = {
  id: 'mivelo:lesson:cd4e09115f92d0a23645916ffd6b85a6',
  title: ['Greetings and family', '问候与家人', '問候與家人'],
  lessons: [
    {
      key: 'hello',
      title: ['Hello and goodbye', '你好与再见', '你好與再見'],
      example: hello.text,
      artworkId: 'basic-1-greetings',
      cards: [
        teach(hello, {
          clip: 'こんにちは。',
          note: [
            'For the daytime. Its last letter, は, is read “wa”.',
            '白天见面时说。最后的「は」读作 wa。',
            '白天見面時說。最後的「は」讀作 wa。',
          ],
        }),
        teach(thanks, { clip: 'ありがとう。' }),
        rule(
          ['Long sounds', '长音', '長音'],
          [
            'After an “o” sound, う only makes it longer, and so does い after an “e” sound. ありがとう ends in a long “o”.',
            'お段假名后面的「う」、え段假名后面的「い」不单独读，只把前面的音拉长一拍。「ありがとう」最后就是长音 o。',
            'お段假名後面的「う」、え段假名後面的「い」不單獨唸，只把前面的音拉長一拍。「ありがとう」最後就是長音 o。',
          ],
          thanks,
        ),
        meaningOf(hello, thanks, goodbye),
        teach(goodMorning, {
          note: [
            'Among friends, おはよう is enough.',
            '朋友之间说「おはよう」就可以。',
            '朋友之間說「おはよう」就可以。',
          ],
        }),
        listen(thanks, hello, goodMorning),
        teach(goodbye),
        howToSay(goodMorning, hello, goodbye),
        listen(goodbye, goodMorning, thanks),
        flashcard('こんにちは。'),
        howToSay(thanks, goodbye, hello),
      ],
    },
    {
      key: 'myself',
      title: ['Say who you are', '介绍自己', '介紹自己'],
      example: iAmAStudent.text,
      artworkId: 'basic-1-self-and-he',
      cards: [
        teach(me),
        teach(student),
        teach(teacher),
        teach(he),
        meaningOf(student, teacher, he),
        rule(
          ['A は B です', 'A は B です', 'A は B です'],
          [
            'は (read “wa”) marks what you are talking about. です ends the sentence politely, like “am” or “is”.',
            '「は」（读作 wa）标出要谈的话题；「です」礼貌地结束句子，相当于“是”。',
            '「は」（讀作 wa）標出要談的主題；「です」禮貌地結束句子，相當於「是」。',
          ],
          iAmAStudent,
          heIsATeacher,
        ),
        watch('私は学生です。'),
        gap(iAmAStudent, 'は', 'を', 'に'),
        listen(heIsATeacher, iAmAStudent),
        complete(heIsATeacher, ['彼[かれ]', '先生[せんせい]'], ['学生[がくせい]']),
        order(iAmAStudent, ['せんせい']),
      ],
    },
    {
      key: 'family',
      title: ['Family and friends', '家人与朋友', '家人與朋友'],
      example: motherIsATeacher.text,
      artworkId: 'family-possession',
      cards: [
        teach(mother, {
          note: [
            'For your own mother. Somebody else’s is お母さん.',
            '用来称自己的妈妈。别人的妈妈是「お母さん」。',
            '用來稱自己的媽媽。別人的媽媽是「お母さん」。',
          ],
        }),
        teach(father),
        listen(mother, father, me),
        teach(friend),
        howToSay(father, friend, mother),
        rule(
          ['A の B', 'A の B', 'A の B'],
          [
            'の joins two nouns. The owner comes first, as with “’s”.',
            '「の」连接两个名词，所有者在前，相当于“的”。',
            '「の」連接兩個名詞，擁有者在前，相當於「的」。',
          ],
          myFriend,
        ),
        gap(myFriend, 'の', 'を', 'に'),
        complete(motherIsATeacher, ['母[はは]', '先生[せんせい]'], ['父[ちち]', '学生[がくせい]']),
        flashcard('母は先生です。'),
        order(myFriend, ['はは']),
      ],
    },
  ],
}
