import { Component, Inject, Input } from '@angular/core';
import { FormBuilder } from '@angular/forms';
import { artworkOf } from '/site/print_editor.js';
import { Server } from './server';

const forms = new FormBuilder();

/** Returns the list without the item if it contains it, otherwise with the item added. */
export const toggled = (list, item) => (list.includes(item) ? list.filter((other) => other !== item) : [...list, item]);

@Component({
  selector: 'flowcheckbox',
  host: { role: 'checkbox', '[attr.aria-checked]': 'checked' },
  template: `
    <i class="sci-icon {{ checked ? 'sci-check-box' : 'sci-check-box-outline-blank' }}"></i>
    <ng-content></ng-content>`,
})
export class FlowCheckbox {
  @Input() checked;
}

@Component({
  selector: 'colorcheckbox',
  template: `<i class="sci-icon" [class.sci-check]="checked"></i> <ng-content></ng-content>`,
})
export class ColorCheckbox {
  @Input() checked;
}

@Component({
  selector: 'price-editor',
  template: `
    <div class="form-inline my-1" [formGroup]="form">
      <strong class="mr-2">{{ domain }}</strong> <input class="form-control" formControlName="amount">
    </div>`,
})
export class PriceEditor {
  @Input() prices;
  @Input() market;
  @Input() domain;
  form;

  ngOnChanges() {
    const { prices, market } = this;
    this.form = forms.group({ amount: prices[market] });
    this.form.valueChanges.subscribe(({ amount }) => (prices[market] = amount));
  }
}

/** Editor of one product. The page uses the same editor for the next product, so its elements stay. */
@Component({
  selector: 'product-editor',
  template: `
    <h5>{{ offer.title }}</h5>
    <dimension-editor *ngIf="offer.group !== 'accessory'; else content">
      <ng-container *ngTemplateOutlet="content"></ng-container>
    </dimension-editor>
    <ng-template #content>
      <div class="product">
        <img class="product-picture" [src]="'/site/' + offer.group + '.svg'" [alt]="offer.title">
        <div *ngIf="artwork" class="print-area">
          <img class="print" [src]="'/files/' + artwork.id" [alt]="artwork.name">
          <img *ngIf="offer.group !== 'accessory'" class="delete-button" alt="Delete artwork" (click)="deleteArtwork()">
        </div>
      </div>
      <input *ngIf="side === product.back" hidden type="file" id="{{ offer.id }}-BACK-wizzy" (change)="upload($event)">
      <input *ngIf="offer.group === 'drinkware' && !artwork" type="file" id="{{ offer.id }}-DESIGN-wizzy"
        (change)="upload($event)">
      <p>
        <mat-slider class="scale-slider" min="1" max="100" [value]="side.scale" (change)="side.scale = $event.value">
        </mat-slider>
        {{ side.scale }} %
      </p>
      <button class="btn btn-light" id="center-horizontal-btn" (click)="side.centered_horizontally = true">Center horizontally</button>
      <button class="btn btn-light" id="center-vertical-btn" (click)="side.centered_vertically = true">Center vertically</button>
      <button class="btn btn-light" id="fill-artwork-btn" (click)="side.filled = true">Fill</button>
      <p *ngIf="offer.group === 'garment'">
        <button class="btn btn-light btn-FRONT" (click)="side = product.front">Front</button>
        <button class="btn btn-light btn-BACK" (click)="side = product.back">Back</button>
      </p>
      <p *ngIf="offer.fit_types.length > 1">
        <flowcheckbox *ngFor="let fit of offer.fit_types" [class]="boxClass(fit)" [checked]="product.fit_types.includes(fit)"
          (click)="product.fit_types = toggled(product.fit_types, fit)">{{ fit }}</flowcheckbox>
      </p>
      <p>
        <colorcheckbox *ngFor="let color of offer.colors" [class]="boxClass(color.name)"
          [checked]="product.colors.includes(color.name)"
          (click)="product.colors = toggled(product.colors, color.name)">{{ color.name }}</colorcheckbox>
      </p>
      <!-- With the default "autoClose", the first click on the picker would close it. -->
      <button *ngIf="offer.group === 'accessory'" class="btn btn-light" id="color-btn"
        [ngbPopover]="picker" popoverClass="color-picker-popover" autoClose="outside"><img alt="Background color"></button>
      <ng-template #picker>
        <color-sketch [color]="product.background_color" (onChangeComplete)="product.background_color = $event.color.hex">
        </color-sketch>
      </ng-template>
      <price-editor *ngFor="let market of product.markets" [prices]="product.prices" [market]="market"
        [domain]="catalog.markets[market].domain"></price-editor>
    </ng-template>`,
})
export class ProductEditor {
  @Input() product;
  @Input() design;
  @Input() catalog;
  offer; // the product in the catalog
  side; // the visible one: product.front or product.back
  toggled = toggled;

  constructor(@Inject(Server) private server) {}

  ngOnChanges() {
    this.offer = this.catalog.products.find(({ id }) => id === this.product.id);
    this.side = this.product.front;
    this.product.prices = { ...this.offer.settings.prices, ...this.product.prices }; // markets may have been added
  }

  get artwork() {
    return artworkOf(this.side, this.side === this.product.front ? 'front' : 'back', this.design);
  }

  boxClass(name) {
    return `${name.toLowerCase().replaceAll(' ', '_')}-checkbox`;
  }

  deleteArtwork() {
    this.side.artwork = null;
    this.side.deletions += 1;
  }

  upload({ target }) {
    const { side } = this;
    this.server.upload(target, (file) => (side.artwork = file));
  }
}
