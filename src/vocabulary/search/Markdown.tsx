import { lexer, type MarkedToken, type Token, type Tokens } from 'marked'
import { createContext, Fragment, use, useMemo, type ReactNode } from 'react'
import { Text as InlineText, View } from 'react-native'
import { errorText } from '@/lib/errors/errorText'
import { debugFail } from '@/lib/telemetry/debugLog'
import { inAppBrowser } from '@/platform/in-app-browser'
import { Text, type TextProps, type Typography } from '@/ui/Text'

export type MarkdownProps = { text: string; typography?: Typography; selectable?: boolean }

const Look = createContext<Omit<MarkdownProps, 'text'>>({})

/** Draws text from outside. Its HTML is left out, no picture is fetched, and only https links open. */
export function Markdown({ text, typography = 'body', selectable = false }: MarkdownProps) {
  const tokens = useMemo(() => lexer(text), [text])
  const look = useMemo(() => ({ typography, selectable }), [typography, selectable])
  return (
    <Look value={look}>
      <View className="gap-2">{each(tokens, block)}</View>
    </Look>
  )
}

function each(tokens: readonly Token[] = [], draw: (token: MarkedToken) => ReactNode) {
  // Without extensions the lexer makes no tokens but its own.
  return tokens.map((token, index) => <Fragment key={index}>{draw(token as MarkedToken)}</Fragment>)
}

function block(token: MarkedToken): ReactNode {
  switch (token.type) {
    case 'heading':
      return (
        <Line role="heading" aria-level={3} weight="bold">
          {each(token.tokens, inline)}
        </Line>
      )
    case 'paragraph':
    case 'text':
      return <Line>{each(token.tokens ?? [token], inline)}</Line>
    case 'code':
      return <Line className="rounded-lg bg-fill p-2">{token.text}</Line>
    case 'blockquote':
      return (
        <View className="gap-2 border-l-2 border-border pl-3">{each(token.tokens, block)}</View>
      )
    case 'list':
      return <List {...token} />
    case 'table':
      return <Table {...token} />
    case 'hr':
      return <View className="h-px bg-border" />
    default:
      return null
  }
}

function inline(token: MarkedToken): ReactNode {
  switch (token.type) {
    case 'strong':
      return <InlineText className="font-bold">{each(token.tokens, inline)}</InlineText>
    case 'em':
      return <InlineText className="italic">{each(token.tokens, inline)}</InlineText>
    case 'del':
      return <InlineText className="line-through">{each(token.tokens, inline)}</InlineText>
    case 'codespan':
      return <InlineText className="bg-fill">{token.text}</InlineText>
    case 'link':
      return <Link {...token} />
    case 'br':
      return '\n'
    case 'text':
    case 'escape':
    case 'image':
      return token.text
    default:
      return null
  }
}

function Line(props: TextProps) {
  return <Text {...use(Look)} {...props} />
}

function Link({ href, tokens }: Tokens.Link) {
  const words = each(tokens, inline)
  if (!/^https:\/\//i.test(href)) return words
  const open = () =>
    inAppBrowser
      .openPage(href)
      .catch((error) => debugFail('assistant', 'link_failed', { reason: errorText(error) }))
  return (
    <InlineText role="link" className="text-action-text underline" onPress={open}>
      {words}
    </InlineText>
  )
}

function List({ items, ordered, start }: Tokens.List) {
  return (
    <View role="list" className="gap-1">
      {items.map(({ tokens }, index) => (
        <View key={index} role="listitem" className="flex-row gap-2">
          <Line className="text-ink-secondary">{ordered ? `${Number(start) + index}.` : '•'}</Line>
          <View className="flex-1 gap-1">{each(tokens, block)}</View>
        </View>
      ))}
    </View>
  )
}

function Table({ header, rows }: Tokens.Table) {
  return (
    <View>
      {[header, ...rows].map((cells, row) => (
        <View key={row} className="flex-row gap-2 border-b border-border py-1">
          {cells.map(({ tokens }, column) => (
            <Line key={column} className="flex-1" weight={row === 0 ? 'semibold' : undefined}>
              {each(tokens, inline)}
            </Line>
          ))}
        </View>
      ))}
    </View>
  )
}
