/*
 * Builds the customer service page as one piece of markup and hands it to openModal, with a class
 * name for the page's own styling. It keeps no state and sends no request.
 */
import { html } from "../shell/html";
import { tr } from "../shell/i18n";
import { brandHeader, openModal, pageHead } from "../shell/modal";

export function openCustomerServicePage(): void {
  // Chosen once per opening, because the page head and the brand header both show it.
  const title = tr("联系客服", "Customer service", "Atendimento", "Apoio ao cliente");
  openModal(
    html`${pageHead(html`<h2>${title}</h2>`)}
      <div class="page-scroll customer-service-scroll"><div class="account-column">
        ${brandHeader(title, "SUPORTE · VELTRANA")}
        <div class="card customer-service-card">
          <img src="customer-service-qr.jpg" alt="VELTRANA QR" width="240" height="240">
          <h2>${tr("公众号 VELTRANA", "VELTRANA official account", "Conta oficial do VELTRANA")}</h2>
          <p>${tr(
            "扫描二维码关注公众号 VELTRANA 联系客服。",
            "Scan the QR code to follow VELTRANA and contact customer service.",
            "Escaneie o código QR para seguir o VELTRANA e falar com o atendimento.",
            "Leia o código QR para seguir o VELTRANA e falar com o apoio ao cliente.",
          )}</p>
        </div>
      </div></div>`,
    "customer-service-page",
  );
}
