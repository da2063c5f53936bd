export type HomepageVisibility = 'public' | 'private'
export type HomepageId = string | number

/** Whether a centre has a homepage, and what it can set up. */
export interface HomepageStatus {
  enabled: boolean
  /** Stays `true` when the homepage extension is turned off. */
  has_site: boolean
  site_status?: HomepageVisibility
  /** The domain under which all homepages have their address. */
  base_domain: string
  /** Main colours that the centre can choose. */
  colors: string[]
  /** The server can connect the centres' own domains. */
  domain_ready: boolean
  cname_target: string
}

export type HomepageTemplate = 'clean' | 'showcase' | 'compact'
export type HomepageCta = 'phone' | 'kakao' | 'inquiry' | 'booking'

/** Texts, photos and design of the draft. Photos are given by their id in the library. */
export type HomepageContent = {
  center_name: string
  tagline: string
  description: string
  hero_image: HomepageId | null
  intro_title: string
  intro_text: string
  philosophy: string
  intro_image: HomepageId | null
  phone: string
  address: string
  address_detail: string
  /** Link to a map search for `address`, created by the form. */
  map_url: string
  hours: string
  parking: string
  transit: string
  location_note: string
  seo_title: string
  seo_description: string
  seo_image: HomepageId | null
  google_verification: string
  naver_verification: string
  search_index_enabled: boolean
  template_key: HomepageTemplate | ''
  primary_color: string
  ctas?: HomepageCta[]
  cta_label: string
  booking_url?: string
  booking_label?: string
  /** Custom titles by section key. */
  section_titles?: Record<string, string>
}

export interface HomepageSection {
  section_key: string
  is_visible: boolean
  sort_order: number
}

export const HOMEPAGE_KINDS = [
  'programs',
  'staff',
  'gallery',
  'faqs',
  'links',
  'banners',
  'news',
  'videos',
] as const
export type HomepageKind = (typeof HOMEPAGE_KINDS)[number]

export type HomepageItem = {
  /** Undefined until the item is first saved. */
  id?: HomepageId
  is_visible: boolean
  sort_order: number
  created_at?: string
  source_lesson?: HomepageId | null
  source_staff?: HomepageId | null
  /** The other fields depend on the kind of item. */
  [field: string]: unknown
}

export interface HomepageAsset {
  id: HomepageId
  url: string
  alt: string
}

interface HomepageDnsProof {
  type?: string
  name?: string
  value?: string
  txt_name?: string
  txt_value?: string
}
export interface HomepageCustomDomain {
  hostname: string
  status: string
  /** DNS records that prove the ownership of the domain. */
  validation_records: HomepageDnsProof[]
  last_error?: string
  checked_at?: string | null
}

export type HomepageSite = Record<HomepageKind, HomepageItem[]> & {
  id: HomepageId
  status: HomepageVisibility
  url: string
  subdomain: string
  /** Revision of the draft. */
  revision: number
  content: HomepageContent
  sections: HomepageSection[]
  assets: HomepageAsset[]
  photo_limit?: number
  has_unpublished_changes: boolean
  can_restore: boolean
  previous_published_at?: string | null
  completeness: { checks: { label: string; done: boolean }[] }
  domain?: HomepageCustomDomain | null
}

/** The part of the homepage that is saved in one request. */
export type HomepageDraft = Pick<HomepageSite, 'content' | 'sections'>

export type HomepagePeriod = 'today' | 'week' | 'month'
export interface HomepageMetrics {
  collection_status: string
  counts: Record<string, number | undefined>
  traffic: {
    status: string
    image_delivery?: string
    image_bytes?: number
    data_bytes?: number
    requests?: number
    limited?: number
    synced_at?: string | null
  }
}

export interface HomepageImportOption {
  id: HomepageId
  name?: string
  title?: string
}
