import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { giveUp, root, setUp, setUpScreen } from './setup.mjs'

setUp()
const missingForScreen = setUpScreen()

const results = join(root, '.local/test-results.json')
mkdirSync(join(root, '.local'), { recursive: true })
rmSync(results, { force: true })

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
  run('types', tool('vue-tsc/bin/vue-tsc.js'), ['--noEmit']),
  run('build', join(root, 'scripts/build.mjs'), ['local']),
])
const failedChecks = checks.filter(Boolean)
if (failedChecks.length > 0) giveUp(`These checks failed: ${failedChecks.join(', ')}.`)

const only = process.argv.slice(2)
const failed = await run('tests', tool('vitest/vitest.mjs'), [
  'run',
  '--reporter=default',
  '--reporter=json',
  `--outputFile.json=${results}`,
  ...only,
])

const { numPassedTests, numFailedTests, numFailedTestSuites } = readResults()
// A file that fails before its first test counts as one failure.
const failures = numFailedTests || (failed ? Math.max(1, numFailedTestSuites) : 0)
if (missingForScreen.length > 0) {
  console.log(`\nLeft out: e2e/screen.test.ts, which needs ${missingForScreen.join(', ')}.`)
}
console.log(`\n${numPassedTests} passed, ${failures} failed`)
process.exit(failures > 0 ? 1 : 0)

function readResults() {
  try {
    return JSON.parse(readFileSync(results, 'utf8'))
  } catch {
    return { numPassedTests: 0, numFailedTests: 0, numFailedTestSuites: 1 }
  }
}
