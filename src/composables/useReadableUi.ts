import { inject, ref, type InjectionKey, type Ref } from 'vue'

const readableUi: InjectionKey<Ref<boolean>> = Symbol('readable interface')

/** Whether lists and panels take their readable form: as an enclosing screen says, else yes. */
export const useReadableUi = () => inject(readableUi, () => ref(true), true)
