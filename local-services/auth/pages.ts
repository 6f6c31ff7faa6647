import type { Answer } from '../http/call.ts'
import type { Mail } from './mailbox.ts'

/** The mails of the sign-in service, newest first. */
export function mailboxPage(mails: readonly Mail[]): Answer {
  const rows = mails.map(
    ({ to, subject, code, sentAt }) => `
      <li data-to="${escape(to)}">
        <strong data-code>${escape(code)}</strong>
        <span>${escape(subject)}</span>
        <small>${escape(to)}, ${new Date(sentAt).toLocaleTimeString('en-GB')}</small>
      </li>`,
  )
  const list = rows.length > 0 ? `<ul>${rows.join('')}</ul>` : '<p>No mail yet.</p>'
  return page('Mailbox', `<h1>Mailbox</h1>${list}<meta http-equiv="refresh" content="5">`)
}

export function consentPage(signOn: string, provider: 'google' | 'apple'): Answer {
  const name = provider === 'google' ? 'Google' : 'Apple'
  return page(
    `Sign in with ${name}`,
    `<h1>Sign in with ${name}</h1>
     <p>This page stands in for ${name} on this machine.</p>
     <form method="post" action="/auth/consent">
       <input type="hidden" name="sign_on" value="${escape(signOn)}">
       <label>E-mail address
         <input name="email" type="email" value="learner@example.com" autofocus></label>
       <button name="decision" value="continue">Continue</button>
       <button name="decision" value="cancel" formnovalidate>Cancel</button>
     </form>`,
  )
}

/** Stands in for a page of the product's web site, such as its terms. */
export function webSitePage(path: string): Answer {
  const name = escape(path)
  return page(name, `<h1>${name}</h1><p>This page stands in for the web site on this machine.</p>`)
}

function page(title: string, body: string): Answer {
  return {
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'cache-control': 'no-store',
      'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'",
    },
    text: `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escape(title)}</title>
<style>
  body { font: 16px/1.5 system-ui; max-width: 26rem; margin: 2rem auto; padding: 0 1rem }
  li { margin: 1rem 0 } ul { list-style: none; padding: 0 } small { display: block; color: #666 }
  strong { font-size: 1.5rem; letter-spacing: .1em; display: block }
  input { display: block; width: 100%; font: inherit; margin: .25rem 0 1rem }
  button { font: inherit }
</style>
<body>${body}</body>
</html>`,
  }
}

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
const escape = (text: string) => text.replace(/[&<>"]/g, (letter) => ENTITIES[letter]!)
