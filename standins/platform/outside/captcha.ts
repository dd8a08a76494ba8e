/*
 * Answers as a captcha service whose conduct can be set through the world. The client loads one of
 * two scripts, which brings the TencentCaptcha constructor. Its show() asks the outcome address
 * for the behaviour and a fresh ticket, then either calls back by itself or opens the popup in a
 * frame and waits for its message. Settings and tickets live in the world, shared by the control
 * and the answers.
 */
import { randomUUID } from 'node:crypto'
import { type Exchange, send, sendJson } from '../http'
import type { World } from '../world'

/**
 * The behaviour is asked for at each show(), not written into the loader, so a change takes effect
 * even on a page that has already loaded the script.
 */
interface Captcha {
  /** "click" shows a check that the user passes by one click; the others need nobody. */
  behaviour: 'click' | 'pass' | 'close' | 'fail' | 'silence' | 'throw'
  /** The two loader scripts; an empty one loads without bringing the constructor. */
  first: LoaderScript
  second: LoaderScript
}

/**
 * To a page these fail in different ways: a missing script raises an error event, an empty one
 * loads but defines nothing, and a silent one raises neither event.
 */
type LoaderScript = 'good' | 'missing' | 'empty' | 'silent'

/**
 * Returns new objects on each call, so two worlds never share settings or tickets.
 */
export const initialCaptcha = () => ({
  captcha: { behaviour: 'click', first: 'good', second: 'good' } as Captcha,
  /** Tickets that were given out and not used yet, with their random texts. */
  captchaTickets: new Map<string, string>(),
})

export const captchaControl = (world: World) => ({
  // Merges into the present settings: setting only the behaviour to "close" leaves both scripts as
  // they were.
  captcha: (captcha: Partial<Captcha>) => {
    Object.assign(world.captcha, captcha)
  },
})

/** The captcha service: two addresses of its loader script, its popup, and the tickets it gives. */
export function answerCaptcha({ response, rest, url }: Exchange, world: World) {
  // What remains in scripts is first and second, so the file name picks the setting and each
  // address can fail on its own.
  const { behaviour, ...scripts } = world.captcha
  if (rest === 'first.js' || rest === 'second.js') {
    const script = scripts[rest === 'first.js' ? 'first' : 'second']
    // Returning without an answer leaves the request open, which is just what "silent" means; a
    // response sent here would turn it into another case.
    if (script === 'silent') return
    if (script === 'missing') send(response, 404, 'text/plain', '')
    else send(response, 200, 'text/javascript', script === 'empty' ? '' : loader(url.origin))
  } else if (rest === 'popup') {
    send(response, 200, 'text/html; charset=utf-8', popup)
  } else if (rest === 'outcome') {
    // A ticket is issued and stored whatever the behaviour, and the loader passes it on only for
    // "pass" or after a successful click. "throw" fails inside show() itself, "close" and "fail"
    // call back without a ticket, and "silence" matches no branch, so the callback never comes.
    sendJson(response, { behaviour, ...issueTicket(world) })
  } else send(response, 404, 'text/plain', '')
}

function issueTicket({ captchaTickets }: World) {
  const answer = { ticket: `tr0${randomUUID()}`, randstr: `@${randomUUID().slice(0, 3)}` }
  captchaTickets.set(answer.ticket, answer.randstr)
  return answer
}

/** The popup is a frame, as its own styles would not pass the client's content security policy. */
const loader = (origin: string) => `
globalThis.TencentCaptcha = class {
  constructor(appId, callback) {
    this.callback = callback
  }
  show() {
    const request = new XMLHttpRequest()
    request.open('GET', '${origin}/captcha/outcome', false)
    request.send()
    const { behaviour, ticket, randstr } = JSON.parse(request.responseText)
    const passed = { ret: 0, ticket, randstr }
    if (behaviour === 'throw') throw new Error('popup blocked')
    if (behaviour === 'click') this.open(passed)
    const answer = {
      pass: passed,
      close: { ret: 2 },
      fail: { ret: 1, errorCode: 1001, errorMessage: '验证未通过' },
    }[behaviour]
    if (answer) setTimeout(() => this.callback(answer))
  }
  open(passed) {
    const frame = document.createElement('iframe')
    frame.title = '人机验证'
    frame.src = '${origin}/captcha/popup'
    Object.assign(frame.style, {
      position: 'fixed', inset: 0, width: '100%', height: '100%', border: 0, zIndex: 100000,
      // Without it a dark page gives the frame a white ground.
      colorScheme: 'light',
    })
    const settle = ({ source, data }) => {
      if (source !== frame.contentWindow) return
      removeEventListener('message', settle)
      frame.remove()
      this.callback(data === 'passed' ? passed : { ret: 2 })
    }
    addEventListener('message', settle)
    document.body.append(frame)
  }
}`

/**
 * Reports to the page around it with one word, passed or closed; the loader listens only to this
 * frame and treats any word but passed as closing. A click shows the turning mark, after 400 ms
 * the finished one, and after 650 ms sends passed, so the finished mark is seen for 250 ms.
 * Closing in between wins, as the loader drops its listener and the frame at the first word.
 */
const popup = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<title>人机验证</title>
<style>
  html { height: 100%; color-scheme: light; background: rgb(8 10 20 / 55%); }
  body { height: 100%; margin: 0; display: grid; place-items: center;
    font: 14px/1.5 system-ui, "Noto Sans CJK SC", sans-serif; color: #1d2333; }
  main { width: 320px; padding: 20px; border-radius: 16px; background: #fff;
    box-shadow: 0 24px 64px rgb(0 0 0 / 35%); animation: rise .2s ease-out; }
  header { display: flex; justify-content: space-between; align-items: center; }
  h1 { margin: 0; font-size: 16px; }
  button { font: inherit; cursor: pointer; border: 0; }
  #close { width: 28px; height: 28px; border-radius: 8px; background: none; color: #8a91a5; }
  #close:hover { background: #f1f3f8; }
  #check { display: flex; gap: 12px; align-items: center; width: 100%; margin-top: 16px;
    padding: 16px; border-radius: 12px; background: #f4f6fb; color: inherit; text-align: left;
    box-shadow: inset 0 0 0 1px #e0e4ee; }
  #check:hover { background: #eef2ff; box-shadow: inset 0 0 0 1px #8ea2ff; }
  #check:focus-visible { outline: 2px solid #5b76ff; outline-offset: 2px; }
  #mark { width: 22px; height: 22px; border-radius: 50%; border: 2px solid #b4bccf;
    box-sizing: border-box; }
  .busy #mark { border-color: #5b76ff #dfe5ff #dfe5ff; animation: turn .6s linear infinite; }
  .done #mark { border: 7px solid #22b573; }
  @keyframes turn { to { rotate: 1turn } }
  @keyframes rise { from { opacity: 0; translate: 0 8px } }
</style>
<main>
  <header><h1>安全验证</h1><button id="close" aria-label="关闭">✕</button></header>
  <button id="check"><span id="mark"></span><span>点击确认你不是机器人</span></button>
</main>
<script>
  const answer = (text) => parent.postMessage(text, '*')
  document.querySelector('#close').onclick = () => answer('closed')
  document.querySelector('#check').onclick = ({ currentTarget }) => {
    currentTarget.className = 'busy'
    setTimeout(() => { currentTarget.className = 'done' }, 400)
    setTimeout(() => answer('passed'), 650)
  }
</script>
</html>`
