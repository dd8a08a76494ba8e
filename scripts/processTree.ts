import { readdirSync, readFileSync } from 'node:fs'

/** What Linux tells of a process; nothing once it has ended. */
export function readProcess(pid: number, file: string): string {
  try {
    return readFileSync(`/proc/${pid}/${file}`, 'utf8')
  } catch {
    return ''
  }
}

/** A process and all its descendants. */
export function processTree(root: number): number[] {
  const all = readdirSync('/proc').map(Number).filter(Boolean)
  const parents = new Map(
    all.map((pid) => [pid, Number(/^PPid:\s+(\d+)/m.exec(readProcess(pid, 'status'))?.[1])]),
  )
  const belongs = (pid = 0): boolean => pid === root || (pid > 1 && belongs(parents.get(pid)))
  return all.filter(belongs)
}
