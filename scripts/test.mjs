import { execFile, spawn } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { giveUp, root, setUp, setUpScreen } from './setup.mjs'

setUp()
const missingForScreen = setUpScreen()

const tool = (path) => join(root, 'node_modules', path)

function run(name, script, args) {
  return new Promise((resolve) => {
    const child = spawn(process.execPath, [script, ...args], { cwd: root, stdio: 'inherit' })
    child.on('exit', (code) => resolve(code === 0 ? null : name))
  })
}

const colours = process.stdout.isTTY ? 'force' : 'off'
const checks = await Promise.all([
  run('style', tool('@biomejs/biome/bin/biome'), [
    'ci',
    `--colors=${colours}`,
    '--error-on-warnings',
    '.',
  ]),
  run('unused code', tool('knip/bin/knip.js'), ['--no-progress', '--no-config-hints']),
  run('build', join(root, 'scripts/build.mjs'), ['local']),
])
const failedChecks = checks.filter(Boolean)
if (failedChecks.length > 0) giveUp(`These checks failed: ${failedChecks.join(', ')}.`)

// It takes as long as many tests, so it runs beside them and has its say in the end.
const typeErrors = promisify(execFile)(
  process.execPath,
  [tool('vue-tsc/bin/vue-tsc.js'), '--noEmit'],
  { cwd: root },
).then(
  () => '',
  ({ stdout, message }) => stdout || message,
)

// Nothing is tried twice: that would hide from the team what a newcomer meets.
const files = await runTests(process.argv.slice(2))
const tests = files.flatMap(({ assertionResults }) => assertionResults)
const count = (wanted) => tests.filter(({ status }) => status === wanted).length
// A file that fails before its first test counts as one failure.
const broken = files.filter(({ status }) => status === 'failed').length
const wrongTypes = await typeErrors
const failures = (count('failed') || broken) + (wrongTypes ? 1 : 0)
if (missingForScreen.length > 0) {
  console.log(`\nLeft out: e2e/screen.test.ts, which needs ${missingForScreen.join(', ')}.`)
}
if (wrongTypes) console.error(`\n${wrongTypes}\nThe type check failed, as told above.`)
console.log(`\n${count('passed')} passed, ${failures} failed`)
process.exit(failures > 0 ? 1 : 0)

/** What each file came to. */
async function runTests(only) {
  const results = join(root, '.local/test-results.json')
  mkdirSync(join(root, '.local'), { recursive: true })
  rmSync(results, { force: true })
  const failed = await run('tests', tool('vitest/vitest.mjs'), [
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${results}`,
    ...only,
  ])
  const files = readResults(results)
  // A run can also fail without a test that does, such as by an error nobody caught.
  if (failed && !files.some(({ status }) => status === 'failed')) {
    files.push({ status: 'failed', assertionResults: [] })
  }
  return files
}

function readResults(results) {
  try {
    return JSON.parse(readFileSync(results, 'utf8')).testResults
  } catch {
    return []
  }
}
