import type { StockAction } from './records'

interface StockActionTexts {
  guidance: string
  /** `chosen`: one of the item's locations. `typed`: any location, including new ones. */
  place?: 'chosen' | 'typed'
  placeLabel?: string
  quantityLabel?: string
  /** The action has recipients. */
  hasRecipients?: boolean
  /** The user chooses whether the action concerns usable or unusable goods. */
  hasState?: boolean
  needsReason?: boolean
  isGrave?: boolean
}

const stored = { place: 'chosen', placeLabel: '보관 위치', quantityLabel: '수량' } as const
const handedOut = { ...stored, quantityLabel: '1인당 수량', hasRecipients: true }
const takenBack = { place: 'typed', placeLabel: '돌려받을 위치', quantityLabel: '수량' } as const
const gone = { ...stored, hasState: true, needsReason: true, isGrave: true }

/** The texts and fields of each action. */
export const STOCK_ACTIONS: Record<StockAction, StockActionTexts> = {
  receive: { ...stored, place: 'typed', guidance: '새로 들어온 물품의 수량을 더합니다.' },
  use: {
    ...stored,
    guidance: '수업·운영 중 소모한 수량을 기록합니다. 잠시 사용하고 돌려놓는 교구는 차감하지 않아도 됩니다.',
  },
  issue: { ...handedOut, guidance: '회원·직원에게 돌려받지 않을 물품을 전달합니다.' },
  loan: {
    ...handedOut,
    guidance: '돌려받을 물품을 빌려줘요. 장기 사용은 반납 예정일을 비워 두세요.',
  },
  return: {
    ...takenBack,
    guidance: '돌려받은 수량을 입력하세요. 파손된 물품은 사용 불가 수량에 포함합니다.',
  },
  recover: {
    ...takenBack,
    guidance:
      '실제로 돌려받은 지급 물품을 재고에 다시 더합니다. 입력 실수는 전체 이력에서 취소할 수 있습니다.',
  },
  move: {
    ...stored,
    placeLabel: '현재 위치',
    hasState: true,
    guidance: '보관 위치를 옮겨요. 센터 전체 보유 수량은 바뀌지 않아요.',
  },
  damage: { ...stored, guidance: '파손·수리 중인 물품을 사용 가능 수량에서 제외합니다.' },
  restore: { ...stored, guidance: '수리·점검을 마친 물품을 다시 사용할 수 있게 합니다.' },
  loss: { ...gone, guidance: '분실한 수량을 보유 수량에서 제외합니다.' },
  dispose: { ...gone, guidance: '폐기한 수량을 보유 수량에서 제외합니다.' },
  adjust: {
    ...stored,
    quantityLabel: '실제 사용 가능 수량',
    needsReason: true,
    guidance: '이 위치에서 직접 확인한 수량을 입력하세요. 대여 중인 물품은 포함하지 마세요.',
  },
  cancel: {
    needsReason: true,
    isGrave: true,
    guidance: '원래 기록을 남기고 수량을 되돌려요. 실제 반납·회수는 지급·대여 내역에서 처리하세요.',
  },
}
