import type { HomepageCustomDomain } from './records'

const STATUSES: Record<string, string> = {
  dns_pending: 'DNS 설정 대기',
  verifying: '소유 확인 중',
  ssl_pending: 'HTTPS 발급 중',
  active: '연결 완료',
  error: '설정 확인 필요',
}
export const domainStatus = (status: string) => STATUSES[status] ?? '확인 필요'

/** Returns the records to register with the domain's provider: first the CNAME, then the proofs of ownership. */
export function dnsRecords({ hostname, validation_records }: HomepageCustomDomain, target: string) {
  const proofs = (validation_records ?? []).flatMap(({ type, name, value, txt_name, txt_value }) => {
    if (name && value) return [{ type: type || 'TXT', name, value }]
    return txt_name && txt_value ? [{ type: 'TXT', name: txt_name, value: txt_value }] : []
  })
  return [{ type: 'CNAME', name: hostname, value: target }, ...proofs]
}
