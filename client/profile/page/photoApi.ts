import { type Paging, toList } from '@/client/core/api/lists'
import { toUserPhoto } from '@/client/core/api/user'
import { type IdList, toIdCsv } from '@/client/core/api/userRecords'
import { type RequestOptions, request } from '@/client/core/http/request'

export const getMyPhotos = (query: Paging = {}, options?: RequestOptions) =>
  request.get('/user/userPhotos', { ...options, params: query }).then(toList(toUserPhoto))

export const addMyPhoto = (body: { url: string }, options?: RequestOptions) =>
  request.post('/user/userPhotos', body, options)

export const deleteMyPhotos = (ids: IdList, options?: RequestOptions) =>
  request.delete('/user/userPhotos', { ...options, data: { ids: toIdCsv(ids) } })
