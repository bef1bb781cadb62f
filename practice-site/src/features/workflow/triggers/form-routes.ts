/*
 * Serves the pages of forms that start a workflow or continue a waiting run. Three addresses share
 * the pair of routes from `formPages`: the public address of a trigger, its test address and the
 * address of a run that awaits an answer. They differ only in how they find an `OpenForm`, which
 * joins the form to show with what happens to its answer. A test address opens only after
 * `listenToForm` has stored a row for it.
 */
import { runEndpoints } from '@velmora/core/workflow/run/run-endpoints';
import { found } from '../../../kit/refusal';
import { openRoute, serve } from '../../../kit/serve';
import type { Site } from '../../../kit/site';
import { FORM_TRIGGER } from '../node-types/trigger-types';
import { startByItself } from '../runs/start-by-itself';
import { askedWorkflow } from '../workflow-kind';
import {
  formValuesOf,
  formClosedPage,
  formPage,
  formReceivedPage,
  runFormOf,
  type RunForm,
} from './run-form';
import {
  FORM_PATH,
  FORM_TEST_PATH,
  RESUME_PATHS,
  triggerAddressId,
  triggerAt,
  triggerValues,
} from './trigger-addresses';

/** The test address of a form that waits for one submission. */
export interface ListeningFormRow {
  /**
   * The same id as `triggerAddressId` gives, by which `triggerForm` finds the row.
   */
  id: string;
  until: string;
}

const LISTENS_SECONDS = 120;

interface OpenForm {
  form: RunForm;
  /** Returns a falsy value if the answer was not accepted. */
  take(answer: object): unknown;
}

export const formRoutes = [
  serve(runEndpoints.listenToForm, ({ person, params: { form: id } }, site) => {
    // The id joins the workflow's id and the path with a dot: 'w1.orders' gives 'w1' and 'orders'.
    // Only the first dot divides, so a path may contain more of them.
    const workflowId = id.slice(0, id.indexOf('.'));
    askedWorkflow(site, person.id, workflowId, 'edit');
    found(
      triggerAt(site.tables, workflowId, id.slice(workflowId.length + 1), FORM_TRIGGER),
      '找不到這個表單。',
    );
    const until = new Date(site.now() + LISTENS_SECONDS * 1000).toISOString();
    site.tables.listeningForms.put({ id, until });
    return { data: { seconds: LISTENS_SECONDS } };
  }),

  ...formPages(`${FORM_PATH}/:id/:path`, (site, params) => triggerForm(site, params, false)),
  ...formPages(`${FORM_TEST_PATH}/:id/:path`, (site, params) => triggerForm(site, params, true)),
  ...formPages(`${RESUME_PATHS.form}/:id`, ({ tables, services }, { id = '' }) => {
    // A run that is unknown or awaits no form gives a falsy value, which leads to the closed page.
    const form = tables.workflowRuns.get(id)?.awaitedForm;
    return form && { form, take: (answer) => services.workflowRuns.answerCall(id, 'form', answer) };
  }),
];

/** The route that returns the page of a form, and the one that takes what a person filled in. */
function formPages(
  path: string,
  formAt: (site: Site, params: Partial<Record<string, string>>) => OpenForm | null | undefined,
) {
  return [
    openRoute('GET', path, ({ params }, site) => {
      const open = formAt(site, params);
      return open ? formPage(open.form) : formClosedPage();
    }),
    openRoute('POST', path, ({ params, body }, site) => {
      // The form is looked up again, because it may have closed since the page was loaded. The
      // values are then read by the fields as they are now.
      const open = formAt(site, params);
      return open?.take(formValuesOf(open.form, body)) ? formReceivedPage() : formClosedPage();
    }),
  ];
}

function triggerForm(
  site: Site,
  { id = '', path = '' }: Partial<Record<string, string>>,
  isTest: boolean,
): OpenForm | null {
  const { listeningForms } = site.tables;
  const trigger = triggerAt(site.tables, id, path, FORM_TRIGGER);
  if (!trigger) return null;
  const { workflow, node } = trigger;
  const formId = triggerAddressId(workflow, node);
  const isListening = Date.parse(listeningForms.get(formId)?.until ?? '') > site.now();
  // A test address depends on listening alone, so it also works while the workflow is switched
  // off. The public address needs the workflow to be switched on. A row whose time has passed no
  // longer counts, even if it is still stored.
  if (!(isTest ? isListening : workflow.isActive)) return null;
  return {
    form: runFormOf(triggerValues(node)),
    take(answer) {
      // Removed before the run starts, so one call to listen admits one submission. The public
      // address takes any number.
      if (isTest) listeningForms.remove(formId);
      return startByItself(site, workflow, node.name, 'form', answer);
    },
  };
}
