// Design page of the practice marketplace made with Angular, ng-bootstrap, Angular Material and ngx-color. ./night uses
// it for half of its listings, because many sites are made with such libraries. Its server is that of ../site.
// Don't update the libraries: attributes such as "_nghost-c41" show that the marketplace uses Angular 7 or older.

import 'core-js/es7/reflect';
import 'zone.js/dist/zone';
import 'hammerjs';
import '@angular/material/prebuilt-themes/indigo-pink.css';
import 'bootstrap/dist/css/bootstrap.min.css';
import { HttpClientModule } from '@angular/common/http';
import { Component, CUSTOM_ELEMENTS_SCHEMA, ErrorHandler, NgModule, ViewEncapsulation } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatSliderModule } from '@angular/material/slider';
import { MatSnackBarModule } from '@angular/material/snack-bar';
import { BrowserAnimationsModule } from '@angular/platform-browser/animations';
import { platformBrowserDynamic } from '@angular/platform-browser-dynamic';
import { RouterModule } from '@angular/router';
import { NgbModule } from '@ng-bootstrap/ng-bootstrap';
import { ColorSketchModule } from 'ngx-color/sketch';
import { report } from '/site/script_errors.js';
import { DesignPage } from './design_page';
import { ColorCheckbox, FlowCheckbox, PriceEditor, ProductEditor } from './product_editor';
import { Server } from './server';

@Component({
  selector: '#app',
  template: '<router-outlet></router-outlet>',
  encapsulation: ViewEncapsulation.None,
  styles: [`
    flowcheckbox, colorcheckbox { display: inline-block; margin-right: 1em; }
    .product { position: relative; width: 15em; height: 18em; }
    .product-picture { width: 100%; }
    .print-area { position: absolute; top: 20%; left: 26%; width: 48%; }
    .print { width: 100%; }
    .sci-icon { font-style: normal; }
    .sci-check::before { content: '✓'; }
    .sci-check-box::before { content: '☑'; }
    .sci-check-box-outline-blank::before { content: '☐'; }`],
})
class App {}

@NgModule({
  imports: [
    BrowserAnimationsModule, ColorSketchModule, HttpClientModule, MatSliderModule, MatSnackBarModule, NgbModule,
    ReactiveFormsModule,
    RouterModule.forRoot([
      { path: 'designs/:id', component: DesignPage },
      { path: 'designs/:id/edit', component: DesignPage },
    ]),
  ],
  declarations: [App, ColorCheckbox, DesignPage, FlowCheckbox, PriceEditor, ProductEditor],
  providers: [Server, { provide: ErrorHandler, useValue: { handleError: (error) => report({ error }) } }],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  bootstrap: [App],
})
class PageModule {}

platformBrowserDynamic().bootstrapModule(PageModule);
