/*
 * Answers requests for web pages. A help page is picked by the type in its query; any other page
 * is found by its path in one table, merged from several modules. The function found there is
 * given the world and the query and returns a title and content, which page() sets into the common
 * HTML frame and sends.
 */
import type { ServerResponse } from 'node:http'
import { type Exchange, send } from '../http'
import { profilePages } from '../people/pages'
import { sharePages } from '../screen-shares/pages'
import { signInPages } from '../sign-in/pages'
import { walletPages } from '../wallet/pages'
import { withdrawalPages } from '../withdrawals/pages'
import type { World } from '../world'

/** Pages by their address below "/pages/": each gives title and content, and may change the world. */
export type Pages = Record<string, (world: World, query: URLSearchParams) => [string, string]>

/**
 * The keys are the values that the query's type may take.
 */
export const helpTitles: Record<string, string> = {
  rule: '平台规则',
  auth: '认证绑定',
  companion: '成为陪玩',
  manual: '操作手册',
  report: '举报与建议',
  agreement: '用户协议',
  privacy: '隐私政策',
  wallet: '钻石充值协议',
  xbtx: '心币提现规则',
  dckxy: '店存卡服务协议',
  hd: '活动中心',
  yqylhd: '邀请活动规则',
  rankrules: '榜单规则',
}

/** Help and agreement pages, by the query's `type`. */
export function answerHelp({ response, url }: Exchange) {
  // A missing or unknown type still gets a page, under the general title 帮助中心 and with status 200,
  // unlike an unknown path in answerPage.
  const title = helpTitles[url.searchParams.get('type') ?? ''] ?? '帮助中心'
  const paragraphs = ['一、总则', '二、服务内容', '三、双方的权利与义务', '四、联系我们'].map(
    (heading) =>
      `<h2>${heading}</h2><p>这是本地平台的《${title}》示例内容，用来查看页面的打开方式与排版。</p>`,
  )
  page(response, title, paragraphs.join(''))
}

/** The platform's web pages. */
export function answerPage({ response, rest, url }: Exchange, world: World) {
  const draw = pages[rest]
  if (!draw) return page(response, '页面不存在', '<p>请检查地址是否正确。</p>', 404)
  const [title, content] = draw(world, url.searchParams)
  page(response, title, content)
}

/**
 * Where two modules use the same path, the later one wins, and the entries written out below win
 * over all that are spread in.
 */
const pages: Pages = {
  ...profilePages,
  ...sharePages,
  ...signInPages,
  ...walletPages,
  ...withdrawalPages,
  // Shows the page whose address last reached the phone, by message or QR code. A path such as
  // /pages/some-page is cut down to some-page and looked up in this same table, and that page
  // receives the query of the stored address, not of the present request. Without a stored address
  // the origin keeps the URL valid, and a path that leads to no page gives the default text.
  phone: (world) => {
    const { pathname, searchParams } = new URL(world.lastOnPhone || world.origin)
    const draw = pages[pathname.replace('/pages/', '')]
    return (
      draw?.(world, searchParams) ?? ['手机', '<p>还没有收到短信，客户端也没有显示过二维码。</p>']
    )
  },
  // This must stay a function: the constant activity is declared further down and cannot be read
  // yet while the table is being built.
  activity: () => ['邀请好友 双方得礼', activity],
  'settle-in': () => ['成为陪玩', '<p>选择俱乐部，提交技能与声音，通过考核即可接单。</p>'],
  'emoji-artwork': () => ['表情素材', '<p>客户端表情图片的来源与许可说明。</p>'],
}

/**
 * The script talks to the client through LumoraBridge. In a plain browser there is none, so the
 * page only says so and the buttons do nothing. Otherwise it asks for the user only when someone
 * is logged in, and any failed call shows its message in the line that held the greeting.
 */
const activity = `
<p>邀请好友注册并完成首单，双方各得五十颗钻石。</p>
<p id="who">正在读取登录状态…</p>
<button class="button" id="chat">联系客服领取</button>
<button class="button quiet" id="expire">重新登录</button>
<script>
  const bridge = globalThis.LumoraBridge
  const who = document.querySelector('#who')
  const say = (text) => { who.textContent = text }
  if (!bridge) say('请在客户端内打开本页')
  else {
    bridge.isLogin()
      .then(({ logged }) => logged ? bridge.getUserInfo() : null)
      .then((user) => say(user ? user.nickname + '，欢迎回来' : '请先登录客户端'))
      .catch(({ message }) => say(message))
    const failed = ({ message }) => say(message)
    document.querySelector('#chat').onclick = () =>
      bridge.openPrivateChat({ uid: 10031, nickname: '平台客服·青柚' }).catch(failed)
    document.querySelector('#expire').onclick = () => bridge.sessionExpired().catch(failed)
  }
</script>`

/**
 * The title appears both in the tab and as the heading, and the content is inserted as markup, so
 * callers pass finished HTML. They can rely on the styles for button, quiet and output here.
 * Colours follow the system's light or dark setting.
 */
export const page = (response: ServerResponse, title: string, content: string, status = 200) =>
  send(
    response,
    status,
    'text/html; charset=utf-8',
    `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  :root { color-scheme: light dark; --text: light-dark(#1d2333, #e9ebf5);
    --quiet: light-dark(#626a80, #9aa1b8); --accent: #6a7bff; }
  body { margin: 0; min-height: 100vh; color: var(--text);
    font: 15px/1.8 system-ui, "Noto Sans CJK SC", sans-serif;
    background: radial-gradient(60rem 30rem at 80% -10%, #6a7bff40, transparent),
      light-dark(#f6f7fc, #121319); }
  main { max-width: 40rem; margin: auto; padding: 4rem 1.5rem; }
  h1 { margin: 0 0 1.5rem; font-size: 2rem; line-height: 1.3; }
  h2 { margin: 2rem 0 .25rem; font-size: 1.05rem; }
  p { margin: 0 0 1rem; color: var(--quiet); }
  output { display: block; margin: .5rem 0 1.5rem; font-size: 2rem; font-weight: 600; }
  .button { display: inline-block; margin: .5rem .75rem 0 0; padding: .5rem 1.25rem; border: 0;
    border-radius: 999px; font: inherit; text-decoration: none; cursor: pointer;
    color: #fff; background: var(--accent); }
  .button:hover { filter: brightness(1.1); }
  .quiet { color: var(--text); background: light-dark(#e6e9f5, #262936); }
</style>
<main><h1>${title}</h1>${content}</main>
</html>`,
  )
