import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import {
  type CustomerServiceAgent,
  getCustomerServiceList,
  getSiteConfig,
  type SiteConfig,
} from '../api/site'
import type { RequestOptions } from '../http/request'

/** What the platform says of itself: its help pages, exchange rates and customer service. */
export const useAppStore = defineStore('app', () => {
  const siteConfig = ref<SiteConfig | null>(null)
  const customerServices = ref<CustomerServiceAgent[]>([])

  const agreementUrl = computed(() => siteConfig.value?.helps?.agreement ?? '')
  const privacyUrl = computed(() => siteConfig.value?.helps?.privacy ?? '')

  async function refreshSiteConfig(options?: RequestOptions): Promise<SiteConfig | undefined> {
    const fresh = await getSiteConfig(options)
    // An empty answer changes none of the rates.
    siteConfig.value = fresh ?? siteConfig.value
    return fresh
  }

  /** For whoever needs one of its addresses now; the user isn't told when it can't be had. */
  const ensureSiteConfig = async () => siteConfig.value ?? refreshSiteConfig({ silent: true })

  async function refreshCustomerServices(options?: RequestOptions): Promise<void> {
    customerServices.value = await getCustomerServiceList(options)
  }

  async function refreshPlatformData(options?: RequestOptions): Promise<void> {
    await Promise.all([refreshSiteConfig(options), refreshCustomerServices(options)])
  }

  return {
    siteConfig,
    customerServices,
    agreementUrl,
    privacyUrl,
    refreshSiteConfig,
    ensureSiteConfig,
    refreshCustomerServices,
    refreshPlatformData,
  }
})
