import { z } from 'zod'
import {
  type ToolboxDirKind,
  type ToolboxSnapshot,
  toolboxConfigPatchSchema,
  toolboxDirFields,
} from '../settings/toolboxConfig'
import { event, request } from './channel'

const kinds = Object.keys(toolboxDirFields) as ToolboxDirKind[]

export const toolboxIpc = {
  get: request<ToolboxSnapshot>()('toolbox:get'),
  patch: request<{ snapshot: ToolboxSnapshot; shortcutError?: string }>()('toolbox:patch', {
    payload: toolboxConfigPatchSchema.default({}),
    refusal: '工具箱配置参数无效',
  }),
  pickDirectory: request<{ canceled: boolean; snapshot: ToolboxSnapshot }>()(
    'toolbox:pick-directory',
    { payload: z.strictObject({ kind: z.enum(kinds) }), refusal: '工具箱目录参数无效' },
  ),
  changed: event<ToolboxSnapshot>('toolbox:changed'),
}
