import { Component, Inject } from '@angular/core';
import { FormBuilder } from '@angular/forms';
import { ActivatedRoute, Router } from '@angular/router';
import { NgbModal } from '@ng-bootstrap/ng-bootstrap';
import { modes, settings } from '/site/page.js';
import { keyOf, productsOf } from '/site/product_dialog.js';
import { entryOf } from '/site/saved_design.js';
import { toggled } from './product_editor';
import { Server } from './server';

const emptyTexts = { brandName: '', title: '', featureBullet1: '', featureBullet2: '', description: '' };
const forms = new FormBuilder();

/** Page that creates or edits a design. After the first save of a new design, the router creates a new page. */
@Component({
  template: `
    <ngb-alert *ngIf="server.error" type="danger" (close)="server.error = ''">{{ server.error }}</ngb-alert>
    <div *ngIf="form" class="container design-details py-3">
      <input *ngIf="!design.id" type="file" id="artwork-upload" (change)="upload($event)">
      <button class="btn btn-secondary" id="select-marketplace-button-original"
        [disabled]="server.runningUploads > 0 || (settings.artwork_fault && !design.artwork)"
        (click)="selectProducts(productDialog)">Select products</button>
      <p *ngFor="let product of design.products">
        {{ product.id }} <button class="btn btn-light {{ product.id }}-edit-btn" (click)="edited = product">Edit</button>
      </p>
      <product-editor *ngIf="edited" [product]="edited" [design]="design" [catalog]="catalog"></product-editor>

      <form [formGroup]="form">
        Translate my listing:
        <label><input type="radio" formControlName="translation" [value]="true" id="translation-request-yes"> Yes</label>
        <label><input type="radio" formControlName="translation" [value]="false" id="translation-request-no"> No</label>
        <ngb-accordion formGroupName="texts" [activeIds]="settings.starts_with_closed_sections ? [] : settings.language"
          [closeOthers]="settings.opens_one_section" [destroyOnHide]="!settings.keeps_closed_sections">
          <ngb-panel *ngFor="let code of languageCodes" [id]="code" [title]="catalog.languages[code]">
            <ng-template ngbPanelContent>
              <div [formGroupName]="code">
                Brand <input class="form-control" formControlName="brandName">
                Title <input class="form-control" formControlName="title">
                Bullet 1 <textarea class="form-control" formControlName="featureBullet1"></textarea>
                Bullet 2 <textarea class="form-control" formControlName="featureBullet2"></textarea>
                Description <textarea class="form-control" formControlName="description"></textarea>
              </div>
            </ng-template>
          </ngb-panel>
        </ngb-accordion>
      </form>
      <button class="btn btn-secondary" id="draft-button" [disabled]="server.runningUploads > 0"
        (click)="save('draft')">Save draft</button>
      <button class="btn btn-primary" id="submit-button" [disabled]="server.runningUploads > 0"
        (click)="dialogs.open(publishDialog)">Publish</button>
    </div>

    <ng-template #productDialog let-dialog>
      <div class="modal-body">
        <button class="btn btn-link" id="select-none" (click)="selected = []">Select none</button>
        <p *ngFor="let offer of catalog.products">
          {{ offer.title }}
          <flowcheckbox *ngFor="let market of offer.markets" [class]="keyOf(offer.id, market)"
            [checked]="selected.includes(keyOf(offer.id, market))"
            (click)="selected = toggled(selected, keyOf(offer.id, market))">{{ market }}</flowcheckbox>
        </p>
      </div>
      <div class="modal-footer">
        <button class="btn btn-primary" (click)="dialog.close(); updateProducts()">Continue</button>
      </div>
    </ng-template>
    <ng-template #publishDialog let-dialog>
      <div class="modal-body">Publish this design?</div>
      <div class="modal-footer">
        <button class="btn btn-primary btn-submit" (click)="dialog.close(); save('publish', publishedDialog)">Publish</button>
      </div>
    </ng-template>
    <ng-template #publishedDialog>
      <div class="modal-body">Your products were created.</div>
      <form ngNoForm class="modal-footer" action="/">
        <button class="btn btn-primary" id="redirect-manage">Manage designs</button>
      </form>
    </ng-template>`,
})
export class DesignPage {
  catalog;
  design;
  form; // texts and the answer about their translation; undefined until the design has loaded
  languageCodes;
  edited = null; // product whose editor is open
  selected; // boxes checked in the product dialog, such as "TOTE_BAG-US"
  settings = settings;
  keyOf = keyOf;
  toggled = toggled;

  constructor(
    @Inject(Server) private server,
    @Inject(NgbModal) private dialogs,
    @Inject(Router) private router,
    @Inject(ActivatedRoute) route,
  ) {
    this.load(route.snapshot.params.id);
  }

  async load(id) {
    this.catalog = await this.server.send('GET', '/api/catalog');
    this.design = await this.server.send('GET', `/api/designs/${id}`);
    if (!this.design) return;
    const { texts, translation } = this.design;
    this.languageCodes = Object.keys(this.catalog.languages);
    const sections = this.languageCodes.map((code) => [code, forms.group({ ...emptyTexts, ...texts[code] })]);
    this.form = forms.group({ translation, texts: forms.group(Object.fromEntries(sections)) });
  }

  upload({ target }) {
    this.server.upload(target, (file) => (this.design.artwork = file));
  }

  selectProducts(dialog) {
    this.selected = this.design.products.flatMap(({ id, markets }) => markets.map((market) => keyOf(id, market)));
    this.dialogs.open(dialog, { size: 'lg' });
  }

  updateProducts() {
    this.design.products = productsOf(this.selected, this.design, this.catalog);
    this.edited = null;
  }

  async save(action, confirmation?) {
    const { design, form, server } = this;
    const host = settings.save_fault === modes.SaveFault.Lost ? 'https://lost.invalid' : '';
    const address = `${host}/api/designs/${design.id || 'new'}`;
    const saved = await server.send('POST', address, { ...entryOf(design), ...form.value, action });
    if (!saved) return;
    if (!saved.id) {
      server.error = saved.error ?? saved.message ?? 'This title is not allowed.';
      return;
    }
    if (confirmation) this.dialogs.open(confirmation);
    design.id = saved.id;
    this.router.navigateByUrl(`/designs/${saved.id}/edit`);
  }
}
