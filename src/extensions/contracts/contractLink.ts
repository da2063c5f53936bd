import type { Router } from 'vue-router'
import { OWN_MACHINE, publicLink } from '@/core/publicLink'
import type { ContractRecord } from './records'

const EMPLOYEE_PAGE = /^\/employment-contracts\/[\da-f-]+$/i

/** Returns the link for the employee, or an empty text if no public address is known. */
export function buildContractLink(router: Router, { id, recipient_path }: ContractRecord) {
  const path = recipient_path || `/employment-contracts/${id}`
  return publicLink(path, {
    pattern: EMPLOYEE_PAGE,
    webHref: router.resolve(path).href,
    refusedHosts: OWN_MACHINE,
  })
}
