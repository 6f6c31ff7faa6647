import { expect, it } from 'vitest'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { authenticationErrorMessage } from './accountErrors'

it.each([
  {
    error: { errors: [null, { code: 'captcha_invalid' }, { code: 'form_code_incorrect' }] },
    text: '验证码不正确，请重新输入。',
    why: 'the first code that has a text counts',
  },
  { error: { errors: [{ code: 'FORM_CODE_INCORRECT' }] }, text: '重试', why: 'codes are exact' },
  { error: { errors: 'none' }, text: '重试', why: 'other errors get the fallback' },
  {
    error: { status: 401, errors: [] },
    text: '请重新登录后再试。',
    why: 'the general wording applies',
  },
  { error: new LocalizedError('登录'), text: '登录', why: 'an error can carry its own text' },
  { error: null, text: '重试', why: 'nothing is no reason to fail' },
])('says "$text": $why', ({ error, text }) => {
  expect(authenticationErrorMessage(error, '重试')).toBe(text)
})
