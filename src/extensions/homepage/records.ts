export type HomepageVisibility = 'public' | 'private'
export type HomepageId = string | number

/** Every centre has one, with or without a homepage. */
export interface HomepageStatus {
  enabled: boolean
  /** It outlives the extension being switched off. */
  has_site: boolean
  site_status?: HomepageVisibility
  /** What the addresses of all homepages end with. */
  base_domain: string
  /** What the centre may choose from as its main colour. */
  colors: string[]
  /** Own domains can be connected. */
  domain_ready: boolean
  cname_target: string
}

export type HomepageTemplate = 'clean' | 'showcase' | 'compact'
export type HomepageCta = 'phone' | 'kakao' | 'inquiry' | 'booking'

/** The texts, photos and looks of the draft; photos by their id in the library. */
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
  /** Written together with the address. */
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
  /** By section, in place of its usual name. */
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
  /** None before the first save. */
  id?: HomepageId
  is_visible: boolean
  sort_order: number
  created_at?: string
  source_lesson?: HomepageId | null
  source_staff?: HomepageId | null
  /** The fields of its collection. */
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
  /** What proves to whom the domain belongs. */
  validation_records: HomepageDnsProof[]
  last_error?: string
  checked_at?: string | null
}

export type HomepageSite = Record<HomepageKind, HomepageItem[]> & {
  id: HomepageId
  status: HomepageVisibility
  url: string
  subdomain: string
  /** Of the draft. */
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

/** What is saved in one call. */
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
