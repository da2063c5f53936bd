import type { Router } from 'vue-router'
import { OWN_MACHINE, publicLink } from '@/core/publicLink'
import type { ContractRecord } from './records'

const EMPLOYEE_PAGE = /^\/employment-contracts\/[\da-f-]+$/i

/** What the employer hands to the employee; empty where no address is known that others can open. */
export function buildContractLink(router: Router, { id, recipient_path }: ContractRecord) {
  const path = recipient_path || `/employment-contracts/${id}`
  return publicLink(path, {
    pattern: EMPLOYEE_PAGE,
    webHref: router.resolve(path).href,
    refusedHosts: OWN_MACHINE,
  })
}
