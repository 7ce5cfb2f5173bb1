"""Fits the model on generated statement lines and writes its files: train.py LINES FOLDER.

LINES holds a type, a category, a subcategory and a description on each line, between tabs.
The same lines give the same files with the same version of scikit-learn.
"""

import json
import re
import sys
from pathlib import Path

import numpy as np
from joblib import Parallel, delayed
from sklearn.feature_extraction.text import TfidfVectorizer
from sklearn.linear_model import LogisticRegression

TASKS = ("type", "category", "subcategory")
NGRAMS = (2, 5)
MOST_FEATURES = 50_000
# Rarer n-grams are accidents of single names.
FEWEST_LINES = 4


def main(lines_file, folder):
    rows = [line.split("\t") for line in Path(lines_file).read_text().splitlines()]
    texts = [row[3] for row in rows]
    labels = {task: np.array([row[i] for row in rows]) for i, task in enumerate(TASKS)}

    vocabulary = choose_features(texts)
    vectorizer = analysis(vocabulary=vocabulary)
    features = vectorizer.fit_transform(texts)

    folder = Path(folder)
    folder.mkdir(parents=True, exist_ok=True)
    write_json(folder / "vocab.json", {word: i for i, word in enumerate(vocabulary)})
    vectorizer.idf_.astype("<f4").tofile(folder / "idf.f32")
    models = {task: write_task(folder, task, *fit(features, labels[task])) for task in TASKS}
    manifest = {
        "format": "quibra-classifier-v1",
        "ngram_range": NGRAMS,
        "lowercase": True,
        "sublinear_tf": True,
        "norm": "l2",
        "vocab_size": len(vocabulary),
        "models": {task: models[task] for task in ("category", "subcategory", "type")},
    }
    (folder / "manifest.json").write_text(json.dumps(manifest, indent=2) + "\n")


def analysis(**options):
    return TfidfVectorizer(analyzer="char_wb", ngram_range=NGRAMS, sublinear_tf=True, **options)


def choose_features(texts):
    """The most frequent n-grams; those with a digit tell only of store and reference numbers."""
    vectorizer = analysis(min_df=FEWEST_LINES)
    vectorizer.fit(texts)
    # The rarer a word, the higher its idf.
    by_frequency = sorted(
        (word for word in vectorizer.vocabulary_ if not re.search(r"\d", word)),
        key=lambda word: (vectorizer.idf_[vectorizer.vocabulary_[word]], word),
    )
    return sorted(by_frequency[:MOST_FEATURES])


def fit(features, labels):
    """Weights and an intercept for each class, which is told from all others."""
    classes = sorted(set(labels))

    def fit_class(label):
        model = LogisticRegression(C=5, solver="liblinear", random_state=1)
        model.fit(features, labels == label)
        return model.coef_[0], model.intercept_[0]

    fitted = Parallel(n_jobs=-1)(delayed(fit_class)(label) for label in classes)
    return classes, np.array([coef for coef, _ in fitted]), np.array([b for _, b in fitted])


def write_task(folder, task, classes, coef, intercept):
    scale = np.abs(coef).max(axis=1) / 127
    np.round(coef / scale[:, None]).astype("i1").tofile(folder / f"{task}_coef.i8")
    scale.astype("<f4").tofile(folder / f"{task}_scale.f32")
    intercept.astype("<f4").tofile(folder / f"{task}_intercept.f32")
    write_json(folder / f"{task}_classes.json", classes)
    return {
        "n_classes": len(classes),
        "coef_path": f"{task}_coef.i8",
        "scale_path": f"{task}_scale.f32",
        "intercept_path": f"{task}_intercept.f32",
        "classes_path": f"{task}_classes.json",
    }


def write_json(path, value):
    path.write_text(json.dumps(value, ensure_ascii=False, separators=(",", ":")) + "\n")


main(*sys.argv[1:])
