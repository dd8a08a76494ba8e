import { toRows } from '@/client/core/api/lists'
import { toAgent } from '@/client/core/api/site'
import { type RequestOptions, request } from '@/client/core/http/request'

export const getClubCustomerServiceList = (club_id: number, options?: RequestOptions) =>
  request
    .get('/club/customerServiceList', { ...options, params: { club_id } })
    .then(toRows(toAgent))
