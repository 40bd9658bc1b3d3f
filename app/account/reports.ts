/*
 * Lets a learner report a shared title: one function opens the form as a modal page, another sends
 * it. The ID of the reported resource travels from the clicked button's data attributes into the
 * form's data-resource, and from there into the request, so no module state connects the steps.
 * The two exported tables tie the form's ID and the action names to these functions.
 */
import { api } from "../shell/api";
import { html } from "../shell/html";
import { tr } from "../shell/i18n";
import { openModal } from "../shell/modal";
import { formValues } from "../shell/routing/form-router";
import { showToast } from "../shell/toast";
import { mediaPort } from "./ports";

/** Why a shared title is reported, in the order in which the reasons are offered. */
const REPORT_REASONS = {
  // The keys are the codes sent to the server; only the texts are for reading. Each text is a
  // function so that tr runs when the form is drawn and follows the language chosen by then, not
  // the one at loading. The first entry is also the one selected in advance.
  spam: () => tr("垃圾或广告", "Spam or advertising", "Spam ou publicidade"),
  harassment: () => tr("骚扰、仇恨或欺凌", "Harassment, hate, or bullying", "Assédio, ódio ou bullying"),
  sexual: () => tr("色情或不雅内容", "Sexual or explicit content", "Conteúdo sexual ou explícito"),
  violent: () => tr("暴力或危险内容", "Violent or dangerous content", "Conteúdo violento ou perigoso"),
  illegal: () => tr("违法或有害内容", "Illegal or harmful content", "Conteúdo ilegal ou nocivo"),
  copyright: () =>
    tr(
      "侵犯版权",
      "Copyright infringement",
      "Violação de direitos autorais",
      "Violação de direitos de autor",
    ),
  misleading: () => tr("虚假或误导信息", "False or misleading information", "Informação falsa ou enganosa"),
  other: () => tr("其他问题", "Other concern", "Outro problema"),
};

/**
 * Works with incomplete IDs, since empty strings fall through each ||. With resource "v2", no
 * series and variant "v2", it looks up the series by "v2", then picks the variant "v2" for title
 * and uploader. If no variant matches, the series itself is named; if there is no series either, a
 * general title stands in, and the cancel button carries the IDs as they were given.
 */
export function openReportMedia(resourceID: string, seriesID: string, variantID: string): void {
  const series = mediaPort.findMediaSeries(seriesID || resourceID);
  const wanted = variantID || resourceID;
  const target = series?.variants?.find(({ id }) => id === wanted) ?? series;
  const uploader = target?.uploaderName;
  openModal(
    html`<header class="page-head report-head">
        <button type="button" class="text-button" data-action="return-media" data-series="${series?.id ?? (seriesID || resourceID)}"
          data-id="${target?.id ?? wanted}">${tr("取消", "Cancel", "Cancelar")}</button>
        <h1>${tr("举报内容", "Report content", "Denunciar conteúdo")}</h1>
      </header>
      <div class="page-scroll report-scroll">
        <form id="report-form" class="account-column" data-resource="${resourceID}">
          <div class="card report-target">
            <small>${tr("你正在举报", "You are reporting", "Você está denunciando", "Está a denunciar")}</small>
            <b>${target?.title || tr("共享内容", "Shared content", "Conteúdo compartilhado", "Conteúdo partilhado")}</b>
            ${uploader && html`<small>${tr("上传者", "Uploaded by", "Enviado por", "Carregado por")}：${uploader}</small>`}
          </div>
          <fieldset>
            <legend>${tr("请选择举报原因", "Choose a reason", "Escolha um motivo")}</legend>
            <div class="row-list">${Object.entries(REPORT_REASONS).map(
              ([code, text], index) => html`<label class="row report-reason">
                <input type="radio" name="reason" value="${code}" ${index === 0 && html`checked`}><span class="row-copy">${text()}</span>
              </label>`,
            )}</div>
          </fieldset>
          <label class="field"><span>${tr("补充说明（可选）", "Details (optional)", "Detalhes (opcional)")}</span>
            <textarea name="details" maxlength="1000" placeholder="${tr("请描述具体问题", "Describe the issue", "Descreva o problema")}"></textarea></label>
          <p class="field-hint">${tr("最多 1000 字", "Up to 1,000 characters", "Até 1.000 caracteres", "Até 1000 caracteres")}</p>
          <p class="report-note">${tr(
            "提交后，此内容会从你的共享列表中隐藏，并交由管理员处理。",
            "After submission, this content will be hidden from your shared list and reviewed by a moderator.",
            "Depois do envio, este conteúdo deixa de aparecer na sua lista de compartilhados e é revisado por um moderador.",
            "Depois do envio, este conteúdo deixa de aparecer na sua lista de partilhados e é revisto por um moderador.",
          )}</p>
          <button type="submit" class="button button-primary button-wide">${tr("提交举报", "Submit report", "Enviar denúncia")}</button>
        </form>
      </div>`,
    "report-page",
  );
}

/**
 * The toast and the "close" result come after the awaited request, so a request that rejects skips
 * both and the error passes to the caller. The resource is the ID that the form was opened with,
 * even where the page names the series instead.
 */
async function submitReport(form: HTMLFormElement): Promise<"close"> {
  const { reason, details = "" } = formValues(form);
  const body = { resourceID: form.dataset.resource, reason, details };
  await api("api/native/content-reports", { method: "POST", auth: true, body });
  showToast(tr("举报已提交", "Report submitted", "Denúncia enviada"));
  return "close";
}

/**
 * The key has to equal the ID of the form that openReportMedia draws.
 */
export const reportForms = { "report-form": submitReport };

/**
 * Missing attributes become "" here, which the fallbacks in openReportMedia count on. A report
 * button holds a single ID, passed both as the resource and as the wanted variant.
 */
export const reportActions = {
  "report-media": ({ dataset }: HTMLElement) =>
    openReportMedia(dataset.id ?? "", dataset.series ?? "", dataset.id ?? ""),
  "return-media": ({ dataset }: HTMLElement) => mediaPort.openMedia(dataset.series ?? "", dataset.id),
};
