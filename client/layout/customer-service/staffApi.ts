import type { CustomerServiceAgent } from '@/client/core/api/site'
import { type RequestOptions, request } from '@/client/core/http/request'

export const getClubCustomerServiceList = (club_id: number, options?: RequestOptions) =>
  request.get<CustomerServiceAgent[]>('/club/customerServiceList', {
    ...options,
    params: { club_id },
  })
