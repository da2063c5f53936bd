import { ref, shallowRef, type Ref, type ShallowRef } from 'vue'

type DialogFor<Subject, Given> = [ShallowRef<Subject>, isOpen: Ref<boolean>, open: (subject: Given) => void]

/** A dialog's subject, its open state and the function that opens it. The subject is kept while the dialog fades out. */
export function useDialogFor<Subject>(): DialogFor<Subject | undefined, Subject | void>
export function useDialogFor<Subject>(first: Subject): DialogFor<Subject, Subject>
export function useDialogFor<Subject>(first?: Subject) {
  const subject = shallowRef(first)
  const isOpen = ref(false)
  return [subject, isOpen, open]

  function open(next?: Subject) {
    subject.value = next
    isOpen.value = true
  }
}
