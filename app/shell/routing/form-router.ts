import { assembly } from "../assembly";
import { mediaPort } from "../connections";
import { failureText } from "../failure-text";
import { render } from "../frame";
import { closeModal } from "../modal";
import { isAbort } from "../problems";
import { showToast } from "../toast";

/** The named values of a form; of a name that occurs more than once, the last. */
export function formValues(form: HTMLFormElement): Record<string, string> {
  const values: Record<string, string> = {};
  for (const [name, value] of new FormData(form)) {
    if (typeof value === "string") values[name] = value;
  }
  return values;
}

/** Routes a submitted form by its id. A failure is shown and leaves the form as the learner filled it. */
export async function handleSubmit(form: HTMLFormElement): Promise<void> {
  const handler = assembly().forms.get(form.id);
  if (!handler) return;
  try {
    if ((await handler(form)) !== "close") return;
    closeModal();
    render();
    await mediaPort.refreshCatalog(true);
  } catch (error) {
    if (!isAbort(error)) showToast(failureText(error));
  }
}
