import { type RequestOptions, request } from '@/client/core/http/request'

export const createClubChannelGroup = (body: object, options?: RequestOptions) =>
  request.post('/club/admin/channelGroup', body, options)

export const updateClubChannelGroup = (body: object, options?: RequestOptions) =>
  request.put('/club/admin/channelGroup', body, options)

export const deleteClubChannelGroup = (body: object, options?: RequestOptions) =>
  request.delete('/club/admin/channelGroup', { ...options, data: body })

export const createClubChannel = (body: object, options?: RequestOptions) =>
  request.post('/club/admin/channel', body, options)

export const updateClubChannel = (body: object, options?: RequestOptions) =>
  request.put('/club/admin/channel', body, options)

export const deleteClubChannel = (body: object, options?: RequestOptions) =>
  request.delete('/club/admin/channel', { ...options, data: body })

/** `role` 0 takes the member's role away. */
export const setClubMemberRole = (
  body: { club_id: number; target_uid: number; role: number; remark?: string },
  options?: RequestOptions,
) => request.post('/club/admin/setRole', body, options)
