import { html } from "./shell/html";

const page = document.querySelector("#app");
if (page) page.innerHTML = `${html`<h1>Veltrana</h1>`}`;
